import { appendFile, readFile, stat } from "node:fs/promises";
import { join } from "node:path";
import type { PendingDesktopLocalApproval } from "@/bridge/approvals";
import { replaceFile } from "../files";
import { desktop } from "./desktop";

const AUDIT_FILENAME = "desktop-local-audit.jsonl";
const MAX_BYTES = 2_097_152;
const TRUNCATE_TARGET_BYTES = MAX_BYTES / 2;

interface AuditEntry {
  kind: PendingDesktopLocalApproval["kind"];
  tool: string;
  /** "auto" when the rules asked for nobody's approval. */
  approved: boolean | "auto";
  summary: string;
}

async function maybeTruncateAuditLog(path: string) {
  const size = await stat(path).then(
    (file) => file.size,
    () => 0,
  );
  if (size <= MAX_BYTES) return;
  const end = (await readFile(path)).subarray(-TRUNCATE_TARGET_BYTES);
  await replaceFile(path, end.subarray(end.indexOf("\n") + 1).toString("utf8"));
}

let lastAppend = Promise.resolve();

/** Notes for the user what agents have done on this computer. Nothing waits for it or fails by it. */
export function appendAuditLog(entry: AuditEntry): void {
  const line = `${JSON.stringify({ ...entry, ts: new Date().toISOString() })}\n`;
  const path = join(desktop.userDataFolder, AUDIT_FILENAME);
  lastAppend = lastAppend
    // While somebody has it open on Windows, it goes on to grow.
    .then(() => maybeTruncateAuditLog(path).catch(() => {}))
    .then(() => appendFile(path, line))
    .catch((error) => console.warn("[local-executor] audit log not written:", error.message));
}
