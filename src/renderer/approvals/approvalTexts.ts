import { type PendingDesktopLocalApproval, writtenCommand, writtenWords } from "@/bridge/approvals";
import { formatDesktopAgentMessage, type getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import type { LocalApproval } from "./localApproval";

type AgentMessages = ReturnType<typeof getDesktopAgentMessages>;

/** Says what on this computer is to be used, or done to it. */
export function approvalTitle(
  { kind }: PendingDesktopLocalApproval,
  text: AgentMessages,
  {
    localCliSession,
    localCliProvider,
  }: Pick<LocalApproval, "localCliSession" | "localCliProvider">,
) {
  if (kind === "mcp_call") return text.localApprovalSourceMcp;
  if (kind === "cli_plugin_run") return text.localApprovalSourceCliPlugin;
  if (kind === "workspace_write") return text.toolDesktopWorkspaceWrite;
  if (!localCliSession && !localCliProvider) return text.localApprovalSourceShell;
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
  const { kind, relativePath, tool, input, args = [], pluginName, pluginSlug } = approval;
  const lines = {
    shell_run: writtenCommand(approval),
    workspace_write: relativePath,
    mcp_call: tool,
    cli_plugin_run: `${pluginName || pluginSlug || ""} ${writtenWords(args)}`,
  };
  const line = lines[kind]?.trim() || approval.summary;
  return line + listInput(input ?? {});
}
