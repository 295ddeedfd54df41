import type { QuickSwitchAgent } from "@/renderer/client/chats/agentBootstrap";
import { formatDesktopAgentMessage, getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { Badge } from "@/renderer/kit/Badge";

/** Marks an agent that stands for a coding agent on somebody's computer. */
export function LocalCliConnectorBadge({ localCli }: QuickSwitchAgent) {
  const text = getDesktopAgentMessages(useLocale().locale);
  if (!localCli) return null;
  const { provider, workspaceRoot: workspace, hostOnline } = localCli;
  const isOffline = hostOnline === false;
  const withState = (words: string) =>
    isOffline ? `${words} · ${text.localCliConnectorOffline}` : words;
  const title = formatDesktopAgentMessage(text.localCliConnectorBadgeTitle, {
    provider,
    workspace,
  });
  return <Badge title={withState(title)}>{withState(text.localCliConnectorBadge)}</Badge>;
}
