// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { installTestHost } from "../../../../dev/testing/host";
import { uploadPicture } from "./pictureUpload";

const host = installTestHost();
const PATH = "/api/events/evt01/images";
const picture = new File(["picture"], "图.png", { type: "image/png" });

beforeEach(async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  await host.dev({ reset: true });
  await host.signIn("linyue");
});

test("the service keeps a picture of a text", async () => {
  expect(await uploadPicture(PATH, picture, "zh")).toMatch(/^\/api\/.+\/file$/);
});

test.each([
  [413, { error: "文件过大" }, "File too large"],
  [413, { error: "quota" }, "quota"],
  [413, "<html>", /^Upload rejected/],
  [400, { error: "不支持这种文件" }, "不支持这种文件"],
  [500, "<html>", "Image upload failed"],
])("a refusal with %i and %j has a text of its own", async (status, body, message) => {
  await host.dev({ rules: [{ path: PATH, status, body }] });
  await expect(uploadPicture(PATH, picture, "en")).rejects.toThrow(message);
});
