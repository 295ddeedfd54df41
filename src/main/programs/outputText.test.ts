import { expect, test } from "vitest";
import { outputText } from "./outputText";

const utf8 = new TextEncoder().encode("目录 a\n");
const gbk = Uint8Array.of(0xc7, 0xfd, 0xb6, 0xaf, 0xc6, 0xf7, 0x20, 0x43);
const big5 = Uint8Array.of(0xba, 0xcf, 0xba, 0xd0, 0xbe, 0xf7, 0x20, 0x43);

test.each([
  ["win32", "zh-CN", utf8, "目录 a\n"],
  ["win32", "zh-CN", utf8.subarray(0, 5), "目"],
  ["win32", "zh-CN", gbk, "驱动器 C"],
  ["win32", "zh-TW", big5, "磁碟機 C"],
  ["win32", "en-US", gbk, Buffer.from(gbk).toString()],
  ["linux", "zh-CN", gbk, Buffer.from(gbk).toString()],
] as const)("on %s in %s the output %o reads %s", (platform, locale, bytes, text) => {
  expect(outputText(bytes, platform, locale)).toBe(text);
});
