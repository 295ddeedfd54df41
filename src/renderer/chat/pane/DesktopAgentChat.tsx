import { memo, useEffect, useMemo, useRef } from "react";
import { DesktopLocalApprovalProvider } from "@/renderer/approvals/DesktopLocalApprovalProvider";
import { sessionOf, useChat } from "@/renderer/client/chats/chatRecords";
import { getDesktopAgentSessionsState } from "@/renderer/client/chats/chatSessionsStore";
import { useSettings } from "@/renderer/client/chats/chatSettings";
import { resolveUserDisplayName } from "@/renderer/client/displayNames";
import { formatApiError } from "@/renderer/client/errors";
import { useAuth } from "@/renderer/client/session/auth";
import type { DesktopComposerHandle } from "@/renderer/composer/DesktopComposer";
import { moveDraft } from "@/renderer/composer/drafts";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { WorkspaceError } from "@/renderer/kit/WorkspacePage";
import { useConversation } from "../conversation/conversations";
import { isRunning } from "../conversation/turn";
import { useOtherHostName } from "../desktopHost";
import { beginChat } from "../newChat";
import type { AgentSplitLeaf } from "../workspace/splitLayout";
import { DesktopAgentQuickSwitch } from "./DesktopAgentQuickSwitch";
import { EmptyChat } from "./EmptyChat";
import { MessageArea } from "./MessageArea";
import { OtherComputerBanner, WaitingApprovalsBanner } from "./PaneBanners";
import { PaneComposer } from "./PaneComposer";
import { PaneHead } from "./PaneHead";
import { usePaneAgent } from "./usePaneAgent";
import { usePaneHost } from "./usePaneHost";

const getRetryMessages = messageTable({ retry: "重试" }, { retry: "Retry" });

function useChatUser() {
  const { profile, isSignedIn } = useAuth();
  const text = getDesktopShellMessages(useLocale().locale);
  return useMemo(
    () => ({
      name: resolveUserDisplayName(profile, isSignedIn, text),
      avatarUrl: profile?.avatarUrl,
    }),
    [profile, isSignedIn, text],
  );
}

interface DesktopAgentChatProps {
  pane: AgentSplitLeaf;
  isFocused: boolean;
}

/** One chat: its head, its messages and the composer. */
export const DesktopAgentChat = memo(function DesktopAgentChat(props: DesktopAgentChatProps) {
  const { pane, isFocused } = props;
  const { paneId, chatId } = pane;
  const sessionId = useChat(chatId, sessionOf);
  const { locale } = useLocale();
  const text = getDesktopAgentMessages(locale);
  const user = useChatUser();
  const composer = useRef<DesktopComposerHandle>(null);
  const answering = usePaneAgent(chatId);
  const { session, bootstrap, agent, agentId, visibility, isLocalCli } = answering;
  const settings = useSettings(chatId);
  const workspaceRoot = isLocalCli ? answering.localCliRoot : settings.workspaceRoot;
  usePaneHost({ paneId, chatId, sessionId, isFocused, workspaceRoot });
  const otherHost = useOtherHostName(session);

  const conversation = useConversation(chatId);
  const loadError = conversation.state.use((state) => state.loadError);

  /** Ends the running turn, before the pane gets an empty conversation. */
  function begin(agentId: string | null) {
    if (isRunning(conversation.state.get().turn)) conversation.giveUp();
    conversation.clearError();
    return beginChat(agentId, paneId);
  }

  /** In a chat that has not begun, what is written stays. */
  const newChat = () => begin(null);

  /** What has been written is for the other agent then. */
  function switchAgent(next: string) {
    const newChatId = begin(next);
    if (newChatId !== chatId) moveDraft(chatId, newChatId);
  }

  const { error: agentError, reload: reloadAgent } = answering;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the chat itself has just come back
  useEffect(() => {
    if (loadError === null && agentError) void reloadAgent();
  }, [loadError]);

  const failure = loadError ?? (agentError ? formatApiError(agentError, locale) : null);
  const agentName = agent?.name || bootstrap?.agentWelcome?.name;
  const title = sessionId ? (session?.title ?? text.sessionFallback) : agentName || text.newChat;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a chat is no fieldset
    <div
      role="group"
      aria-label={title}
      data-focused={isFocused}
      data-next-focus="textarea[name=draft]"
      data-workspace-root={workspaceRoot ?? undefined}
      className="flex min-h-0 flex-1 flex-col overflow-y-auto"
    >
      <PaneHead
        pane={pane}
        sessionId={sessionId}
        isFocused={isFocused}
        title={title}
        visibility={visibility}
        onNewChat={newChat}
      >
        {bootstrap && bootstrap.quickSwitchAgents.length > 0 && (
          <DesktopAgentQuickSwitch
            agents={bootstrap.quickSwitchAgents}
            currentAgentId={agentId}
            composer={composer}
            onChoose={switchAgent}
          />
        )}
      </PaneHead>
      {otherHost && <OtherComputerBanner displayName={otherHost} onNewChat={newChat} />}
      {isFocused && <WaitingApprovalsBanner paneId={paneId} />}
      <DesktopLocalApprovalProvider
        sessionId={sessionId}
        isFocused={isFocused}
        localCliSession={isLocalCli}
        localCliProvider={answering.localCliProvider}
      >
        <MessageArea
          key={chatId}
          conversation={conversation}
          sessionId={sessionId}
          agent={agent ?? { name: agentName || text.roleAssistant }}
          user={user}
          localCliProvider={answering.localCliProvider}
          canRenew={!isLocalCli}
          failure={
            failure && (
              <WorkspaceError
                message={failure}
                retryLabel={getRetryMessages(locale).retry}
                onRetry={() => {
                  conversation.refresh();
                  void reloadAgent();
                  // The list of chats has met the same fate.
                  const sessions = getDesktopAgentSessionsState();
                  if (sessions.error) sessions.requestReload();
                }}
              />
            )
          }
          empty={
            <EmptyChat
              bootstrap={bootstrap}
              agentId={agentId}
              visibility={visibility}
              onSwitchAgent={switchAgent}
              onSuggest={(suggestion) => composer.current?.setDraft(suggestion)}
            />
          }
        />
      </DesktopLocalApprovalProvider>
      <PaneComposer
        composer={composer}
        pane={pane}
        isFocused={isFocused}
        answering={answering}
        conversation={conversation}
      />
    </div>
  );
});
