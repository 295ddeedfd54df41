import { DESKTOP_MCP_TOOL_NAME_RE } from "./desktopMcp";

/** A question of the host to the user: may this be done on the computer? */
export interface PendingDesktopLocalApproval {
  requestId: string;
  /** The chat in which the question is shown. */
  sessionId: string | null;
  toolCallId?: string;
  kind: "shell_run" | "workspace_write" | "mcp_call" | "cli_plugin_run";
  summary: string;
  /** In the words of the agent, which may say anything. */
  reason?: string;
  /** A program, or without arguments the line that a shell reads. */
  command?: string;
  args?: string[];
  cwdRelative?: string;
  /** Where the agent works, if the chat has no folder of its own and borrows another's. */
  borrowedFolder?: string;
  /** What is kept if the user always allows this. Without it, no permission lasts. */
  permission?: string;
  relativePath?: string;
  /** There is a file already whose content will be lost. */
  replaces?: boolean;
  tool?: string;
  /** What the tool is given besides, such as the text to write. */
  input?: Record<string, unknown>;
  pluginSlug?: string;
  pluginName?: string;
}

export interface DesktopApprovalDecision {
  requestId: string;
  approved: boolean;
}

export interface DesktopApprovalOutcome {
  ok: true;
  /** Somebody has decided before: that counts. */
  isLate?: true;
}

/** How many questions wait in chats that are not in view. */
export interface ApprovalsPendingSummary {
  /** For which the host works. It hears of a switch a moment after the page. */
  organizationId?: string;
  pendingBySession: Record<string, number>;
  total: number;
}

/** The requests that the service decides have their id there after this. */
export const CLOUD_APPROVAL_REQUEST_PREFIX = "desktop-approval:";

type Kind = PendingDesktopLocalApproval["kind"];
type Details = Partial<PendingDesktopLocalApproval>;
type Arguments = Record<string, unknown>;

/** Words as a shell would be told them, so that nobody takes one for several. */
export const writtenWords = (words: string[]) =>
  words
    .map((word) =>
      /^[\p{L}\p{N}_@%+=:,./-]+$/u.test(word) ? word : `'${word.replaceAll("'", "'\\''")}'`,
    )
    .join(" ");

/** What a question about a command allows. */
export const writtenCommand = ({
  command = "",
  args,
}: Pick<PendingDesktopLocalApproval, "command" | "args">) =>
  command && args ? writtenWords([command, ...args]) : command;

/** One name with a line break would look like two. */
export const inOneLine = (path: string) => path.replaceAll("\n", "<U+000A>");

const textOf = (value: unknown) => (typeof value === "string" ? value : undefined);
const pathOf = (value: unknown) => (typeof value === "string" ? inOneLine(value) : undefined);
const writtenOut = (value: unknown) => (typeof value === "string" ? value : JSON.stringify(value));
const listOf = (value: unknown) => (Array.isArray(value) ? value.map(writtenOut) : undefined);

interface AskingTool {
  kind: Kind;
  names: RegExp;
  /** What the question tells of a call with these arguments. */
  details(args: Arguments, name: string): Details;
}

/** The tools of this computer that the user may be asked about, each with its kind of question. */
const askingTools: AskingTool[] = [
  {
    kind: "shell_run",
    names: /^desktop_shell_run$/,
    details: ({ command, args, cwdRelative }) => ({
      command: textOf(command),
      args: listOf(args) ?? [],
      cwdRelative: pathOf(cwdRelative),
    }),
  },
  {
    kind: "workspace_write",
    names: /^desktop_workspace_write$/,
    details: ({ relativePath, mode, ...input }) => ({
      relativePath: pathOf(relativePath),
      replaces: mode === "overwrite",
      input,
    }),
  },
  {
    kind: "cli_plugin_run",
    names: /^desktop_cli_plugin_run$/,
    details: ({ pluginSlug, args }) => ({ pluginSlug: textOf(pluginSlug), args: listOf(args) }),
  },
  {
    kind: "mcp_call",
    names: DESKTOP_MCP_TOOL_NAME_RE,
    details: (input, tool) => ({ tool, input }),
  },
];

export const kindForToolName = (toolName: string): Kind | null =>
  askingTools.find(({ names }) => names.test(toolName))?.kind ?? null;

/** What the user is asked about a call; null for a tool that never asks. */
export function questionOfCall(toolName: string, args: Arguments) {
  const tool = askingTools.find(({ names }) => names.test(toolName));
  return tool ? { kind: tool.kind, summary: toolName, ...tool.details(args, toolName) } : null;
}
