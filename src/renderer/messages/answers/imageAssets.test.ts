import { expect, test } from "vitest";
import { imageAssetsOf } from "./imageAssets";

test.each([
  [{ modelName: "studio/image-pro", modelId: "m1" }, {}, "image-pro"],
  [{ modelId: "m1" }, {}, "m1"],
  [{ modelId: "unknown" }, { modelName: "Image Pro" }, "Image Pro"],
  [{ modelId: "unknown", source: "uploaded" }, {}, "上传图片"],
  [{}, {}, "模型未记录"],
])("a picture of %j in a card of %j is by %j", (picture, card, modelName) => {
  const payload = { assets: [{ id: "a", ...picture }], ...card };
  const data = { cardType: "zavik-image-asset", payload, uniqueKey: "i" };
  const part = { type: "data-zavik-structured-card", id: "i", data } as const;
  expect(imageAssetsOf([part], undefined)[0]?.modelName).toBe(modelName);
});
