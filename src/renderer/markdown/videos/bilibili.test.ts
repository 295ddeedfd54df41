import { expect, test } from "vitest";
import { formatBilibiliToken, parseBilibiliBv } from "./bilibili";

const id = "BV1xx411c7mD";

test.each([
  [` ${id} `, id],
  [`https://www.bilibili.com/video/${id}/?t=3`, id],
  [`//bilibili.com/video/bv1xx411c7mD`, "bv1xx411c7mD"],
  [`<iframe src="//player.bilibili.com/player.html?aid=1&bvid=${id}&p=1"></iframe>`, id],
  [`BV0000000000 https://www.bilibili.com/video/${id}`, id],
  [`m.bilibili.com/video/${id}99`, id],
  ["bv1xx411c7mD", null],
  [`bv0000000000 ${id}`, null],
  ["", null],
])("finds in %j the video %s", (input, expected) => expect(parseBilibiliBv(input)).toBe(expected));

test("a video's line holds a label that cannot break it", () => {
  expect(formatBilibiliToken(" [a]\nb ", id)).toBe(`@[a b](bilibili:${id})`);
  expect(formatBilibiliToken("[ ]", id)).toBe(`@[B站视频](bilibili:${id})`);
});
