import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Clears away what tests leave in the temporary folder. */
export default function prepare() {
  const folder = mkdtempSync(join(tmpdir(), "zavik-tests-"));
  process.env.TMPDIR = folder;
  return () => rmSync(folder, { recursive: true, force: true });
}
