import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { homedir } from "node:os";
import { dirname, join, resolve } from "node:path";
import { objectOf, parseJsonObject } from "../json";

/**
 * Whether the user has told Claude Code, in a terminal, to trust the working folder or one above
 * it. As there, a repository gains nothing from the folders above it: it may be anybody's.
 */
export async function isTrustedByUser(workingFolder: string): Promise<boolean> {
  const file = join(process.env.CLAUDE_CONFIG_DIR || homedir(), ".claude.json");
  const record = parseJsonObject(await readFile(file, "utf8").catch(() => ""));
  const projects = objectOf(record?.projects);
  const trusted = Object.keys(projects)
    .filter((path) => objectOf(projects[path]).hasTrustDialogAccepted === true)
    .map((path) => resolve(path));
  for (let folder = workingFolder; ; folder = dirname(folder)) {
    if (trusted.includes(folder)) return true;
    if (existsSync(join(folder, ".git")) || folder === dirname(folder)) return false;
  }
}
