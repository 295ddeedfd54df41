import { basename } from "node:path";
import type { DesktopPermissionMode } from "@/bridge/localExecutor";
import { DEFAULT_PERMISSION_MODE } from "@/bridge/permissionMode";

const DANGEROUS_SHELL_PREFIXES = ["rm", "rm -rf", "sudo", "mkfs", "dd"];

const INLINE_EVAL_RUNTIMES = new Set(
  "bash sh zsh fish python python3 node nodejs ruby perl php lua osascript".split(" "),
);
const INLINE_EVAL_FLAGS = new Set(["-c", "-e", "-p", "--eval", "-r", "-E"]);

/** Found anywhere in a tool's name or schema, so that what might write is rather asked about. */
const MCP_WRITE_HINT_RE = /write|create|update|delete|remove|send|exec|run|put|patch|move|rename/i;

const sessionPermissionModes = new Map<string | null, DesktopPermissionMode>();

export function setSessionPermissionMode(
  sessionId: string | null,
  mode: DesktopPermissionMode,
): void {
  sessionPermissionModes.set(sessionId, mode);
}

/** The mode last set for a chat session. It outlives a sign-out. */
export const getSessionPermissionMode = (sessionId: string | null): DesktopPermissionMode =>
  sessionPermissionModes.get(sessionId) ?? DEFAULT_PERMISSION_MODE;

const normalizeBlanks = (text: string) => text.replace(/\s+/g, " ").trim();

const normalizeCommandLine = (command: string, args: string[]) =>
  normalizeBlanks([command, ...args].join(" "));

const beginsWithCommand = (line: string, command: string) =>
  line === command || line.startsWith(`${command} `);

let allowlist: string[] = [];

export function setShellAllowlist(prefixes: string[]): void {
  allowlist = [...new Set(prefixes.map(normalizeBlanks).filter(Boolean))];
}

/** Answers the whole list. */
export function addShellAllowlistPrefix(prefix: string): string[] {
  setShellAllowlist([...allowlist, prefix]);
  return [...allowlist];
}

function isShellCommandAllowlisted(command: string, args: string[]): boolean {
  const line = normalizeCommandLine(command, args);
  return allowlist.some((prefix) => beginsWithCommand(line, prefix));
}

/** Whether the user has allowed exactly this command line for ever. */
export const isAlwaysAllowed = (line: string): boolean => allowlist.includes(normalizeBlanks(line));

/** A whole command line can stand in `command`, without arguments. */
export function isDangerousShellCommand(command: string, args: string[] = []): boolean {
  const line = normalizeCommandLine(command, args);
  return DANGEROUS_SHELL_PREFIXES.some((prefix) => beginsWithCommand(line, prefix));
}

/** Whether an interpreter is handed its program on the command line, where no file shows it. */
export function isInlineEvalShellCommand(command: string, args: string[] = []): boolean {
  const [program = "", ...rest] = [...command.split(/\s+/), ...args].filter(Boolean);
  const runtime = basename(program)
    .toLowerCase()
    .replace(/\.exe$/, "");
  return (
    INLINE_EVAL_RUNTIMES.has(runtime) &&
    rest.some((token) => INLINE_EVAL_FLAGS.has(token) || token.startsWith("--eval="))
  );
}

export const needsWriteConfirmation = (mode: DesktopPermissionMode): boolean => mode === "normal";

export function needsShellConfirmation(
  command: string,
  args: string[],
  mode: DesktopPermissionMode,
): boolean {
  if (isDangerousShellCommand(command, args) || isInlineEvalShellCommand(command, args))
    return true;
  return mode === "normal" && !isShellCommandAllowlisted(command, args);
}

export const needsMcpCallConfirmation = (
  toolName: string,
  schemaText: string,
  mode: DesktopPermissionMode,
): boolean =>
  mode === "normal" || MCP_WRITE_HINT_RE.test(toolName) || MCP_WRITE_HINT_RE.test(schemaText);
