import { type PendingDesktopLocalApproval, writtenCommand, writtenWords } from "@/bridge/approvals";
import { formatDesktopAgentMessage, type getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import type { LocalApproval } from "./approvalContext";

type AgentMessages = ReturnType<typeof getDesktopAgentMessages>;

interface KindOfQuestion {
  /** What on this computer is to be used, or done to it. */
  title: keyof AgentMessages;
  /** Stands before the line; a command needs none. */
  caption?: keyof AgentMessages;
  /** What is to be done, where it is known. */
  line(approval: PendingDesktopLocalApproval): string | undefined;
}

export const kindsOfQuestions: Record<PendingDesktopLocalApproval["kind"], KindOfQuestion> = {
  shell_run: { title: "localApprovalSourceShell", line: writtenCommand },
  workspace_write: {
    title: "toolDesktopWorkspaceWrite",
    caption: "localApprovalPath",
    line: ({ relativePath }) => relativePath,
  },
  mcp_call: {
    title: "localApprovalSourceMcp",
    caption: "localApprovalTool",
    line: ({ tool }) => tool,
  },
  cli_plugin_run: {
    title: "localApprovalSourceCliPlugin",
    caption: "localApprovalPlugin",
    line: ({ pluginName, pluginSlug, args = [] }) =>
      `${pluginName || pluginSlug || ""} ${writtenWords(args)}`,
  },
};

/** The commands of a coding agent are its own. */
export function approvalTitle(
  { kind }: PendingDesktopLocalApproval,
  text: AgentMessages,
  {
    localCliSession,
    localCliProvider,
  }: Pick<LocalApproval, "localCliSession" | "localCliProvider">,
) {
  const isOfAgent = kind === "shell_run" && (localCliSession || localCliProvider);
  if (!isOfAgent) return text[kindsOfQuestions[kind].title];
  return formatDesktopAgentMessage(text.localApprovalSourceCliCommand, {
    provider: localCliProvider || text.localApprovalSourceCliFallback,
  });
}

/** All that a tool is given. What is short, such as a place, stands before long texts. */
function listInput(input: Record<string, unknown>) {
  const lines = Object.entries(input).map(([name, value]) => {
    const text = typeof value === "string" ? value : JSON.stringify(value, null, 2);
    // No text can look like the next argument.
    return `\n${`${name}: ${text.trimEnd()}`.replaceAll("\n", "\n  ")}`;
  });
  return lines.sort((one, other) => one.length - other.length).join("");
}

/** Nobody looks for what stands far behind or below blanks, so these are counted instead. */
export const foldBlanks = (text: string, { localApprovalBlankLines }: AgentMessages) =>
  text
    .replace(/\n(\s*\n){3,}/g, (blanks) => {
      const count = blanks.split("\n").length - 2;
      return `\n⋯ ${formatDesktopAgentMessage(localApprovalBlankLines, { count })}\n`;
    })
    .replace(/[^\S\n]{40,}/g, " ⋯ ");

/** What is to be done: in one line, but for what a tool is given. */
export function previewLine(approval: PendingDesktopLocalApproval) {
  const line = kindsOfQuestions[approval.kind].line(approval)?.trim() || approval.summary;
  return line + listInput(approval.input ?? {});
}
