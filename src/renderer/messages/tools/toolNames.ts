import type { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { showControlCharacters } from "@/renderer/kit/controlCharacters";

type AgentMessages = ReturnType<typeof getDesktopAgentMessages>;

const desktopTitles: Record<string, keyof AgentMessages> = {
  desktop_workspace_list: "toolDesktopWorkspaceList",
  desktop_workspace_read: "toolDesktopWorkspaceRead",
  desktop_workspace_write: "toolDesktopWorkspaceWrite",
  desktop_shell_run: "toolDesktopShellRun",
};

/** Tools of the user's own computer. */
export const isDesktopLocalToolName = (toolName: string) => toolName.startsWith("desktop_");

/** The name without the connection through which the service has called the tool. */
export function formatMcpToolDisplayName(toolName: string) {
  return toolName.trim().replace(/^conn_[a-z\d]{10}__(?=.)/i, "");
}

export function formatToolDisplayName(toolName: string, text: AgentMessages) {
  const title = desktopTitles[toolName];
  if (title) return text[title];
  const name = formatMcpToolDisplayName(toolName).replace(/^desktop_/, "");
  const shown = showControlCharacters(name);
  // A coding agent's call is named after its command or file, which stays as it is.
  const isWritten = /[\s./]/.test(name);
  return (isWritten ? shown : shown.replaceAll("_", " ")).trim() || "tool";
}
