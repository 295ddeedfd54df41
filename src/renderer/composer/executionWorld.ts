import { formatDesktopAgentMessage, type getDesktopAgentMessages } from "@/renderer/i18n/agentChat";

interface ExecutionWorld {
  localCliSession: boolean;
  hostOnline: boolean;
  providerLabel: string | null;
  workspaceLabel: string | null;
}

/** Says in one line where the agent's tools run. */
export function formatExecutionWorldLine(
  text: ReturnType<typeof getDesktopAgentMessages>,
  { localCliSession, hostOnline, providerLabel, workspaceLabel }: ExecutionWorld,
) {
  if (localCliSession) {
    return formatDesktopAgentMessage(text.executionWorldLocalCli, {
      provider: providerLabel?.trim() || text.localApprovalSourceCliFallback,
      workspace: workspaceLabel?.trim() || "—",
    });
  }
  return hostOnline ? text.executionWorldCloudHostOnline : text.executionWorldCloudHostOffline;
}
