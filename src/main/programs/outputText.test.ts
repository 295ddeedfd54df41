import { mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { outputText } from "./outputText";

const utf8 = new TextEncoder().encode("目录 a\n");
const gbk = Uint8Array.of(0xc7, 0xfd, 0xb6, 0xaf, 0xc6, 0xf7, 0x20, 0x43);
const big5 = Uint8Array.of(0xba, 0xcf, 0xba, 0xd0, 0xbe, 0xf7, 0x20, 0x43);

const programs = mkdtempSync(join(tmpdir(), "zavik-programs-"));
vi.stubEnv("PATH", `${programs}:${process.env.PATH}`);

test.each([
  ["win32", "936", utf8, "目录 a\n"],
  ["win32", "936", utf8.subarray(0, 5), "目"],
  ["win32", "936", gbk, "驱动器 C"],
  ["win32", "950", big5, "磁碟機 C"],
  ["win32", "437", gbk, Buffer.from(gbk).toString()],
  ["linux", "936", gbk, Buffer.from(gbk).toString()],
] as const)("on %s with the code page %s the output %o reads %s", async (...each) => {
  const [platform, codePage, bytes, text] = each;
  const script = `#!/bin/sh\n[ "$4" = OEMCP ] && printf '\\r\\n    OEMCP    REG_SZ    ${codePage}\\r\\n'`;
  writeFileSync(join(programs, "reg"), script, { mode: 0o755 });
  expect(await outputText(bytes, platform)).toBe(text);
});
