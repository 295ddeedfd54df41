import { codingAgentOf } from "@/renderer/client/agents/codingAgents";
import { resolveChatVisibilityAffordance } from "@/renderer/client/chats/agentBootstrap";
import { sessionOf, useChat } from "@/renderer/client/chats/chatRecords";
import { useSessionSummary } from "@/renderer/client/chats/chatSessionsStore";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { resolveDesktopEffectiveAgentId } from "./agentIdentity";
import { usePaneBootstrap } from "./usePaneBootstrap";

/** Who answers in a pane, and what that says about the chat. */
export function usePaneAgent(chatId: string) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const sessionId = useChat(chatId, sessionOf);
  const session = useSessionSummary(sessionId);
  const chosenAgentId = useChat(chatId, (chat) => chat.chosenAgentId);
  const known = useChat(chatId, (chat) => chat.agent);
  const { bootstrap, ...loaded } = usePaneBootstrap(chatId);

  const agentId = resolveDesktopEffectiveAgentId({
    bootstrap,
    // A session of nobody in particular is the default assistant's.
    agentProfileId: chosenAgentId || (sessionId && bootstrap?.defaultAssistantAgentId) || null,
    sessionAgentId: session?.agentId ?? known?.id ?? null,
  });
  const agent = bootstrap?.quickSwitchAgents.find(({ id }) => id === agentId);
  const isLocalCli = session
    ? session.executionMode === "local_cli"
    : (agent ?? known)?.kind === "LOCAL_CLI_CONNECTOR";
  const affordance = resolveChatVisibilityAffordance({
    visibilityScope: agent?.visibilityScope,
    isDefaultAssistant: agentId !== null && agentId === bootstrap?.defaultAssistantAgentId,
  });

  return {
    ...loaded,
    session,
    bootstrap,
    agentId,
    agent,
    isLocalCli,
    localCliProvider: isLocalCli
      ? (codingAgentOf(agent?.localCli?.provider ?? session?.cliProvider)?.name ?? null)
      : null,
    /** The folder in which a coding agent works. */
    localCliRoot: session?.cliCwd ?? agent?.localCli?.workspaceRoot ?? null,
    visibility:
      affordance &&
      {
        self: text.visibilitySelfOnly,
        "org-default": text.visibilityOrgDefault,
      }[affordance],
  };
}
