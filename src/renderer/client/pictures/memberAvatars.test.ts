import { expect, test } from "vitest";
import { memberAvatarImgSrc } from "./memberAvatars";

const CDN = "https://cdn.example";

test.each([
  [" /member-avatars/u1/abc.png?x=1", "/member-avatars/u1/abc.png?v=1"],
  [`${CDN}/member-avatars/u1/face-17.png?v=3`, `${CDN}/member-avatars/u1/face-17.png`],
  [`${CDN}/member-avatars/a.png?Expires=1&Signature=b`, undefined],
  ["/avatars/linyue.svg", undefined],
  [`${CDN}/agent-avatars/member-avatars/a.png`, undefined],
  ["  ", null],
])("the picture %o is loaded from %o", (address, source) => {
  expect(memberAvatarImgSrc(address)).toBe(source === undefined ? address : source);
});
