import { expect, test } from "vitest";
import { buildFeedEventMediaPreview } from "./mediaPreview";

test("a card shows the first nine pictures that the service keeps", () => {
  const uploaded = "![图](/api/chat/attachments/a_1/file?x=1)";
  const others = Array.from({ length: 11 }, (_, at) => `- ![](/api/images/i${at}/preview#top)`);
  const foreign =
    "![](https://x.example/api/images/i/file) ![](/api/images/i/file/more) ![](/x.png)";
  const body = [`**${uploaded}**`, foreign, uploaded, ...others].join("\n\n");
  const { images, total } = buildFeedEventMediaPreview(body);
  expect([images.length, total]).toEqual([9, 12]);
  expect(images.slice(0, 2)).toEqual([
    { id: "uploaded:a_1", url: "/api/chat/attachments/a_1/file", alt: "图" },
    { id: "generated:i0", url: "/api/images/i0/file", alt: "图片预览" },
  ]);
});
