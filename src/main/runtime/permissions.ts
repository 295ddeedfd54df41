import type { DesktopPermissionMode } from "@/bridge/localExecutor";
import { DEFAULT_PERMISSION_MODE } from "@/bridge/permissionMode";
import { isRiskyCommand, isRiskyCommandLine } from "./commandLine";

/** Found anywhere in a tool's name or schema, so that what might write is rather asked about. */
const MCP_WRITE_HINT_RE = /write|create|update|delete|remove|send|exec|run|put|patch|move|rename/i;

const sessionPermissionModes = new Map<string | null, DesktopPermissionMode>();

export function setSessionPermissionMode(
  sessionId: string | null,
  mode: DesktopPermissionMode,
): void {
  sessionPermissionModes.set(sessionId, mode);
}

/**
 * The mode last set for a chat session. It outlives a sign-out. A chat of which the page knows
 * nothing, such as a new one on a phone, has the mode of the work outside all chats.
 */
export const getSessionPermissionMode = (sessionId: string | null): DesktopPermissionMode =>
  sessionPermissionModes.get(sessionId) ??
  sessionPermissionModes.get(null) ??
  DEFAULT_PERMISSION_MODE;

/** A line break is no blank: what follows it is another command. */
const normalizeBlanks = (text: string) => text.replace(/[^\S\n]+/g, " ").trim();

let allowlist: string[] = [];

export function setShellAllowlist(prefixes: string[]): void {
  allowlist = [...new Set(prefixes.map(normalizeBlanks).filter(Boolean))];
}

/** Answers the whole list. */
export function addShellAllowlistPrefix(prefix: string): string[] {
  setShellAllowlist([...allowlist, prefix]);
  return [...allowlist];
}

export const needsWriteConfirmation = (mode: DesktopPermissionMode): boolean => mode === "normal";

/** For a program that is started without a shell. It may go on after what the user has allowed. */
export function needsShellConfirmation(
  command: string,
  args: string[],
  mode: DesktopPermissionMode,
): boolean {
  const line = `${normalizeBlanks([command, ...args].join(" "))} `;
  const isAllowed = allowlist.some((prefix) => line.startsWith(`${prefix} `));
  return isRiskyCommand([command, ...args]) || (mode === "normal" && !isAllowed);
}

/** For a line that a shell reads, of which the user has allowed no other. */
export const needsCommandLineConfirmation = (line: string, mode: DesktopPermissionMode): boolean =>
  !line ||
  isRiskyCommandLine(line) ||
  (mode === "normal" && !allowlist.includes(normalizeBlanks(line)));

export const needsMcpCallConfirmation = (
  toolName: string,
  schemaText: string,
  mode: DesktopPermissionMode,
): boolean =>
  mode === "normal" || MCP_WRITE_HINT_RE.test(toolName) || MCP_WRITE_HINT_RE.test(schemaText);
