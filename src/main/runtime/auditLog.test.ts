import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { installTestDesktop } from "../../../dev/testing/desktop";
import { appendAuditLog } from "./auditLog";

test("a log that has grown too long keeps its newer half, in whole lines", async () => {
  const { userDataFolder } = installTestDesktop();
  const path = join(userDataFolder, "desktop-local-audit.jsonl");
  const line = `${JSON.stringify({ summary: "写".repeat(100) })}\n`;
  const most = line.repeat(Math.floor(2_097_152 / Buffer.byteLength(line)));
  writeFileSync(path, most + " ".repeat(2_097_152 - Buffer.byteLength(most)));

  const append = (summary: string) =>
    appendAuditLog({ kind: "shell_run", tool: "desktop_shell_run", approved: true, summary });
  const lastSummary = () => readFileSync(path, "utf8").match(/"summary":"([^"]*)"[^\n]*\n$/)?.[1];
  append("just fits");
  await expect.poll(lastSummary).toBe("just fits");
  expect(readFileSync(path).length).toBeGreaterThan(2_097_152);

  append("first");
  append("second");
  await expect.poll(lastSummary).toBe("second");
  const text = readFileSync(path, "utf8");
  expect(text.startsWith(line)).toBe(true);
  expect(text).toMatch(/"summary":"first".*\n.*"summary":"second".*\n$/);
  expect(Buffer.byteLength(text)).toBeGreaterThan(1_000_000);
  expect(Buffer.byteLength(text)).toBeLessThan(1_049_200);
});
