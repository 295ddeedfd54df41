import { resolve } from "node:path";
import { writtenCommand, writtenWords } from "@/bridge/approvals";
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

/** What the user always allows. No permission allows another command or tool, however alike they look. */
let allowlist: string[] = [];

export function setShellAllowlist(permissions: string[]): void {
  allowlist = [...new Set(permissions.filter(Boolean))];
}

/** Answers the whole list. */
export function addShellAllowlistPrefix(permission: string): string[] {
  setShellAllowlist([...allowlist, permission]);
  return [...allowlist];
}

/** In another folder, the same words may run anybody's program. */
const lineIn = (folder: string, line: string) => `cd ${writtenWords([resolve(folder)])} && ${line}`;

/**
 * What allows a program that is started without a shell. There is none for what does harm: whatever the
 * user has allowed, they are asked.
 */
export const commandPermission = (
  command: string,
  args: string[],
  folder: string,
): string | undefined =>
  isRiskyCommand([command, ...args], folder)
    ? undefined
    : lineIn(folder, writtenCommand({ command, args }));

/** The same for a line that a shell reads. */
export const linePermission = (line: string, folder: string, shell?: Shell): string | undefined =>
  !line || isRiskyCommandLine(line, folder, shell) ? undefined : lineIn(folder, line);

/** The same for a tool of an MCP server, by its own name and the full one, whatever it is given. */
export const toolPermission = (tool: string, fullName: string): string | undefined =>
  WRITING_TOOL.test(wordsOf(tool)) ? undefined : fullName;

export const isAlwaysAllowed = (permission: string | undefined): boolean =>
  permission !== undefined && allowlist.includes(permission);

export const needsWriteConfirmation = (mode: DesktopPermissionMode): boolean => mode !== "auto";

/** For a command with this permission. */
export const needsCommandConfirmation = (
  permission: string | undefined,
  mode: DesktopPermissionMode,
): boolean => !permission || (mode !== "auto" && !isAlwaysAllowed(permission));

/** For a tool of an MCP server with this permission, by its own name, whoever calls it. */
export const needsMcpCallConfirmation = (
  tool: string,
  permission: string | undefined,
  mode: DesktopPermissionMode,
): boolean =>
  !permission ||
  (!isAlwaysAllowed(permission) && (mode !== "auto" || !READING_TOOL.test(wordsOf(tool))));
