import { readFile } from "node:fs/promises";
import { homedir } from "node:os";
import { join, relative } from "node:path";
import { terminalEnvironment } from "../../programs/searchPath";
import { objectOf, parseJsonObject } from "../json";
import { foldersFrom, repositoryFolders } from "./repositoryFolders";

const readJson = async (...path: string[]) =>
  objectOf(parseJsonObject(await readFile(join(...path), "utf8").catch(() => "")));

/**
 * What Claude Code itself remembers of the working folder and those above it, up to the repository's
 * own: that may be anybody's, and gains nothing from where it lies.
 */
async function readProjects(workingFolder: string) {
  const { CLAUDE_CONFIG_DIR } = await terminalEnvironment();
  const { projects } = await readJson(CLAUDE_CONFIG_DIR || homedir(), ".claude.json");
  const remembered = Object.entries(objectOf(projects));
  const own = repositoryFolders(workingFolder) ?? foldersFrom(workingFolder);
  // Windows' terminals spell drives and folders in either case, and relative() knows that.
  const isOwn = (path: string) => own.some((folder) => relative(folder, path) === "");
  return remembered.filter(([path]) => isOwn(path)).map(([, one]) => objectOf(one));
}

/** Whether the user has told Claude Code, in a terminal, to trust the working folder. */
export const isTrustedByUser = async (workingFolder: string): Promise<boolean> =>
  (await readProjects(workingFolder)).some((project) => project.hasTrustDialogAccepted === true);

/**
 * The MCP servers of a trusted folder that nobody has enabled. In a terminal, Claude Code asks about
 * them before it starts them.
 */
export async function newMcpServers(folder: string): Promise<string[]> {
  const files = await Promise.all(foldersFrom(folder).map((path) => readJson(path, ".mcp.json")));
  const names = files.flatMap(({ mcpServers }) => Object.keys(objectOf(mcpServers)));
  const { CLAUDE_CONFIG_DIR } = await terminalEnvironment();
  const settings = [
    ...(await readProjects(folder)),
    await readJson(CLAUDE_CONFIG_DIR || join(homedir(), ".claude"), "settings.json"),
    await readJson(folder, ".claude/settings.json"),
    await readJson(folder, ".claude/settings.local.json"),
  ];
  if (settings.some((each) => each.enableAllProjectMcpServers === true)) return [];
  const enabled = settings.flatMap((each) => each.enabledMcpjsonServers);
  return names.filter((name) => !enabled.includes(name));
}
