import { mkdtempSync, realpathSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Clears away what tests leave in the temporary folder. */
export default function prepare() {
  // On macOS the temporary folder lies behind a link, and programs see where it leads.
  const folder = mkdtempSync(join(realpathSync(tmpdir()), "zavik-tests-"));
  process.env.TMPDIR = folder;
  return () => rmSync(folder, { recursive: true, force: true });
}
