import { resolveChatVisibilityAffordance } from "@/renderer/client/chats/agentBootstrap";
import { useAgentComposerStore } from "@/renderer/composer/composerSelections";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { localCliProviderLabel } from "../localCli/execution";
import { resolveDesktopEffectiveAgentId } from "./agentIdentity";
import { useSessionSummary } from "./paneSession";
import { usePaneBootstrap } from "./usePaneBootstrap";

/** Who answers in a pane, and what that says about the chat. */
export function usePaneAgent(paneId: string, sessionId: string | null) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const session = useSessionSummary(sessionId);
  const { agentProfileId } = useAgentComposerStore(paneId);
  const { bootstrap, sessionAgentId, ...loaded } = usePaneBootstrap(paneId, sessionId);

  const agentId = resolveDesktopEffectiveAgentId({
    bootstrap,
    agentProfileId,
    sessionAgentId: session?.agentId ?? sessionAgentId,
  });
  const agent = bootstrap?.quickSwitchAgents.find(({ id }) => id === agentId);
  const isLocalCli =
    session?.executionMode === "local_cli" || agent?.kind === "LOCAL_CLI_CONNECTOR";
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
      ? localCliProviderLabel(agent?.localCli?.provider ?? session?.cliProvider)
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
