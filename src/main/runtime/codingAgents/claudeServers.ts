import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { homedir } from "node:os";
import { dirname, join, resolve } from "node:path";
import { type JsonObject, objectOf, parseJsonObject } from "../json";

/** A file that is missing or broken says nothing, here as in Claude Code. */
async function readObject(...path: string[]): Promise<JsonObject> {
  const text = await readFile(join(...path), "utf8").catch(() => "");
  return parseJsonObject(text.replace(/^\uFEFF/, "")) ?? {};
}

const withThoseAbove = (folder: string): string[] =>
  dirname(folder) === folder ? [folder] : [folder, ...withThoseAbove(dirname(folder))];

/**
 * The servers that the working folder and those above it name in `.mcp.json`, but for those that
 * the user has approved in Claude Code itself. It notes that in the project's own settings, which
 * anybody may have written unless the user trusts the project.
 */
export async function findUnapprovedServers(workingFolder: string): Promise<string[]> {
  const folders = withThoseAbove(workingFolder);
  const root = folders.find((folder) => existsSync(join(folder, ".git"))) ?? workingFolder;
  const { CLAUDE_CONFIG_DIR: home } = process.env;
  const { projects } = await readObject(home ?? homedir(), ".claude.json");
  const isTrusted = Object.entries(objectOf(projects)).some(
    ([path, project]) =>
      resolve(path) === root && objectOf(project).hasTrustDialogAccepted === true,
  );
  const settings = await Promise.all([
    readObject(home ?? join(homedir(), ".claude"), "settings.json"),
    ...(isTrusted ? ["settings.json", "settings.local.json"] : []).map((name) =>
      readObject(root, ".claude", name),
    ),
  ]);
  if (settings.some((each) => each.enableAllProjectMcpServers === true)) return [];
  const approved = settings.flatMap((each) => each.enabledMcpjsonServers);
  const configs = await Promise.all(folders.map((folder) => readObject(folder, ".mcp.json")));
  const named = configs.flatMap(({ mcpServers }) => Object.keys(objectOf(mcpServers)));
  return named.filter((name) => !approved.includes(name));
}
