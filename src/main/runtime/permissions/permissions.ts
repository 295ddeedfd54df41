import { lineIn, writtenCommand } from "@/bridge/approvals";
import { DEFAULT_PERMISSION_MODE, type DesktopPermissionMode } from "@/bridge/permissionMode";
import { isRiskyCommand, isRiskyCommandLine, type Shell } from "./commandLine";

/**
 * The tools that are taken to read only, by what they are called. What a server itself claims of
 * them does not count, and coding agents do not pass it on.
 */
const READING_TOOL =
  /^(?!.*_(and|or)_)(([a-z\d]+_)?get|count|describe|fetch|find|list|lookup|read|search|show|view)(_|$)/;

/** Whatever the user has allowed, these are asked about. */
const WRITING_TOOL =
  /(^|_)(create|delete|drop|exec(ute)?|move|patch|put|remove|rename|replace|run|send|update|write)(_|$)/;

const wordsOf = (tool: string) => tool.replace(/([a-z\d])([A-Z])|-/g, "$1_$2").toLowerCase();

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

/**
 * The command lines that the user always allows, each in its folder, and the tools of MCP servers by
 * their full names.
 * None allows another, however alike they look.
 */
let allowlist: string[] = [];

export function setShellAllowlist(lines: string[]): void {
  allowlist = [...new Set(lines.map((line) => line.trim()).filter(Boolean))];
}

/** Answers the whole list. */
export function addShellAllowlistPrefix(line: string): string[] {
  setShellAllowlist([...allowlist, line]);
  return [...allowlist];
}

const isUnknown = (line: string, folder: string, mode: DesktopPermissionMode) =>
  mode !== "auto" && !allowlist.includes(lineIn(folder, line));

export const needsWriteConfirmation = (mode: DesktopPermissionMode): boolean => mode !== "auto";

/** For a program that is started without a shell. */
export const needsShellConfirmation = (
  command: string,
  args: string[],
  folder: string,
  mode: DesktopPermissionMode,
): boolean =>
  isRiskyCommand([command, ...args], folder) ||
  isUnknown(writtenCommand({ command, args }), folder, mode);

/** For a line that a shell reads. */
export const needsCommandLineConfirmation = (
  line: string,
  folder: string,
  mode: DesktopPermissionMode,
  shell?: Shell,
): boolean => !line || isRiskyCommandLine(line, folder, shell) || isUnknown(line, folder, mode);

/** Whether no permission lasts for a tool of an MCP server, by its own name. */
export const isToolAskedAlways = (tool: string): boolean => WRITING_TOOL.test(wordsOf(tool));

/** For a tool of an MCP server, by its own name and the full one, whoever calls it. */
export const needsMcpCallConfirmation = (
  tool: string,
  fullName: string,
  mode: DesktopPermissionMode,
): boolean =>
  isToolAskedAlways(tool) ||
  (!allowlist.includes(fullName) && (mode !== "auto" || !READING_TOOL.test(wordsOf(tool))));
