import { existsSync, mkdirSync } from "node:fs";
import { homedir } from "node:os";
import { join, resolve } from "node:path";
import type { DesktopMcpServerStatus } from "@/bridge/desktopMcp";
import { readFileIfThere, replaceOwnFile } from "../../files";
import { desktop } from "../desktop";
import { asText, isJsonObject, type JsonObject, objectOf, textOf } from "../json";

const DESKTOP_MCP_CONFIG_FILENAME = "zavik.desktop.mcp.json";
const EMPTY_DESKTOP_MCP_CONFIG = '{\n  "mcpServers": {}\n}\n';

/** How a server program is started. */
export interface DesktopMcpServerEntry {
  command: string;
  args: string[];
  env: Record<string, string>;
  cwd: string;
}

/** Answers the path of the configuration file, which is there from then on. */
export function ensureDesktopMcpConfig(): string {
  const path = join(desktop.userDataFolder, DESKTOP_MCP_CONFIG_FILENAME);
  if (!existsSync(path)) {
    mkdirSync(desktop.userDataFolder, { recursive: true });
    replaceOwnFile(path, EMPTY_DESKTOP_MCP_CONFIG);
  }
  return path;
}

/**
 * The id under which a server's tools are offered, or null when nothing is left of the name. It
 * never holds "__", which ends the id in a tool's name.
 */
export function sanitizeServerId(name: string): string | null {
  const id = name
    .trim()
    .replace(/[^\w-]/g, "_")
    .replace(/_+/g, "_")
    .replace(/^_|_$/g, "");
  return id || null;
}

function readServerEntry({ command, args, env, cwd }: JsonObject): DesktopMcpServerEntry | null {
  if (!textOf(command).trim()) return null;
  return {
    command: textOf(command).trim(),
    args: Array.isArray(args) ? args.map(asText) : [],
    env: Object.fromEntries(
      Object.entries(objectOf(env)).flatMap(([name, value]) =>
        typeof value === "string" ? [[name, value]] : [],
      ),
    ),
    // The folder in which the client was started is of no use to a server.
    cwd: resolve(homedir(), textOf(cwd).trim()),
  };
}

function parseConfig(path: string): JsonObject {
  let config: unknown;
  try {
    // Some editors of Windows put a byte order mark at the beginning.
    const text = readFileIfThere(path)?.replace(/^\uFEFF/, "");
    config = JSON.parse(text ?? EMPTY_DESKTOP_MCP_CONFIG);
  } catch (error) {
    // The parser's own text would show a piece of the file, which may hold keys.
    if (error instanceof SyntaxError) throw new Error(`Invalid JSON in ${path}`);
    throw error;
  }
  if (!isJsonObject(config) || !isJsonObject(config.mcpServers)) {
    throw new Error(`Invalid desktop MCP config shape in ${path}`);
  }
  return config.mcpServers;
}

/** The configured servers by their ids, and what of the configuration cannot be used. */
export function loadDesktopMcpConfig(path: string) {
  const entries = new Map<string, DesktopMcpServerEntry>();
  const unused: DesktopMcpServerStatus[] = [];
  for (const [name, value] of Object.entries(parseConfig(path))) {
    const id = sanitizeServerId(name);
    const members = objectOf(value);
    const entry = readServerEntry(members);
    if (id && entry && !("url" in members)) {
      entries.set(id, entry);
      continue;
    }
    const reason = "url" in members ? "address" : entry ? "name" : "command";
    console.warn(`[stdio-mcp-host] skip server ${name}: no usable ${reason}`);
    unused.push({ id: name, status: "disconnected", unused: reason, toolCount: 0 });
  }
  return { entries, unused };
}
