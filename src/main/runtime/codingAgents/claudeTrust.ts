import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { homedir } from "node:os";
import { dirname, join, resolve } from "node:path";
import { objectOf, parseJsonObject } from "../json";

const readJson = async (...path: string[]) =>
  objectOf(parseJsonObject(await readFile(join(...path), "utf8").catch(() => "")));

/** What Claude Code itself remembers of the folders in which it has worked. */
async function readProjects() {
  const { projects } = await readJson(process.env.CLAUDE_CONFIG_DIR || homedir(), ".claude.json");
  return objectOf(projects);
}

/**
 * Whether the user has told Claude Code, in a terminal, to trust the working folder or one above
 * it. As there, a repository gains nothing from the folders above it: it may be anybody's.
 */
export async function isTrustedByUser(workingFolder: string): Promise<boolean> {
  const projects = await readProjects();
  const trusted = Object.keys(projects)
    .filter((path) => objectOf(projects[path]).hasTrustDialogAccepted === true)
    .map((path) => resolve(path));
  for (let folder = workingFolder; ; folder = dirname(folder)) {
    if (trusted.includes(folder)) return true;
    if (existsSync(join(folder, ".git")) || folder === dirname(folder)) return false;
  }
}

/**
 * The MCP servers of a trusted folder that nobody has enabled. In a terminal, Claude Code asks about
 * them before it starts them.
 */
export async function newMcpServers(folder: string): Promise<string[]> {
  const above = (path: string): string[] =>
    path === dirname(path) ? [path] : [path, ...above(dirname(path))];
  const files = await Promise.all(above(folder).map((path) => readJson(path, ".mcp.json")));
  const names = files.flatMap(({ mcpServers }) => Object.keys(objectOf(mcpServers)));
  const settings = [
    objectOf((await readProjects())[folder]),
    await readJson(process.env.CLAUDE_CONFIG_DIR || join(homedir(), ".claude"), "settings.json"),
    await readJson(folder, ".claude/settings.json"),
    await readJson(folder, ".claude/settings.local.json"),
  ];
  if (settings.some((each) => each.enableAllProjectMcpServers === true)) return [];
  const enabled = settings.flatMap((each) => each.enabledMcpjsonServers);
  return names.filter((name) => !enabled.includes(name));
}
