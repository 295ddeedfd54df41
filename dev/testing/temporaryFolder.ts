import { mkdtempSync, realpathSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Has all that tests write land in one folder, which they can clear away. */
export function openTemporaryFolder(): string {
  // On macOS the temporary folder lies behind a link, and programs see where it leads.
  const folder = mkdtempSync(join(realpathSync(tmpdir()), "zavik-tests-"));
  process.env.TMPDIR = folder;
  return folder;
}

export default function prepare() {
  const folder = openTemporaryFolder();
  return () => rmSync(folder, { recursive: true, force: true });
}
