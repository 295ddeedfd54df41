import { existsSync, mkdirSync } from "node:fs";
import { join } from "node:path";
import { readFileIfThere, replaceFile } from "../../files";
import { desktop } from "../desktop";
import { asText, isJsonObject, objectOf } from "../json";

const DESKTOP_MCP_CONFIG_FILENAME = "zavik.desktop.mcp.json";
const EMPTY_DESKTOP_MCP_CONFIG = '{\n  "mcpServers": {}\n}\n';

/** How a server program is started. */
export interface DesktopMcpServerEntry {
  command: string;
  args: string[];
  env: Record<string, string>;
  cwd?: string;
}

/** Answers the path of the configuration file, which is there from then on. */
export function ensureDesktopMcpConfig(): string {
  const path = join(desktop.userDataFolder, DESKTOP_MCP_CONFIG_FILENAME);
  if (!existsSync(path)) {
    mkdirSync(desktop.userDataFolder, { recursive: true });
    replaceFile(path, EMPTY_DESKTOP_MCP_CONFIG);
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

/** Servers that are reached over an address, and entries without a command, cannot be started. */
function readServerEntry(entry: unknown): DesktopMcpServerEntry | null {
  if (!isJsonObject(entry) || "url" in entry) return null;
  const { command, args, env, cwd } = entry;
  if (typeof command !== "string" || !command.trim()) return null;
  return {
    command: command.trim(),
    args: Array.isArray(args) ? args.map(asText) : [],
    env: Object.fromEntries(
      Object.entries(objectOf(env)).flatMap(([name, value]) =>
        typeof value === "string" ? [[name, value]] : [],
      ),
    ),
    cwd: typeof cwd === "string" && cwd.trim() ? cwd.trim() : undefined,
  };
}

/** The configured servers by their ids. */
export function loadDesktopMcpConfig(path: string): Map<string, DesktopMcpServerEntry> {
  let config: unknown;
  try {
    config = JSON.parse(readFileIfThere(path) ?? EMPTY_DESKTOP_MCP_CONFIG);
  } catch (error) {
    // The parser's own text would show a piece of the file, which may hold keys.
    if (error instanceof SyntaxError) throw new Error(`Invalid JSON in ${path}`);
    throw error;
  }
  if (!isJsonObject(config) || !isJsonObject(config.mcpServers)) {
    throw new Error(`Invalid desktop MCP config shape in ${path}`);
  }
  const servers = new Map<string, DesktopMcpServerEntry>();
  for (const [name, value] of Object.entries(config.mcpServers)) {
    const id = sanitizeServerId(name);
    const entry = readServerEntry(value);
    if (!id) console.warn(`[stdio-mcp-host] skip server with invalid id: ${name}`);
    else if (!entry) console.warn(`[stdio-mcp-host] skip server ${name}: invalid entry`);
    else servers.set(id, entry);
  }
  return servers;
}
