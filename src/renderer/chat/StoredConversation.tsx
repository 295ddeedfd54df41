import { useMemo } from "react";
import { desktopAuth, useAuth } from "@/renderer/client/auth";
import { getChatSession } from "@/renderer/client/chatSessions";
import { zavikConfig } from "@/renderer/client/config";
import { resolveUserDisplayName } from "@/renderer/client/displayNames";
import { formatApiError } from "@/renderer/client/errors";
import { useLoaded } from "@/renderer/client/loading";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { WorkspaceError } from "@/renderer/kit/WorkspacePage";
import { DesktopMessageList } from "@/renderer/messages/DesktopMessageList";
import { createMessageTimes } from "@/renderer/messages/messageTimes";
import { mapSessionMessagesToUiMessages } from "@/renderer/messages/sessionHistory";

async function loadConversation(sessionId: string) {
  const auth = await desktopAuth();
  if (!auth) throw new Error("Not authenticated");
  const { session, messages } = await getChatSession(zavikConfig.apiBaseUrl, sessionId, auth);
  return { session, messages: mapSessionMessagesToUiMessages(messages) };
}

/** A saved chat, to be read. */
export function StoredConversation({ sessionId }: { sessionId: string }) {
  const { locale } = useLocale();
  const text = getDesktopShellMessages(locale);
  const { profile } = useAuth();
  const { value, error, loading, reload } = useLoaded(sessionId, () => loadConversation(sessionId));
  // biome-ignore lint/correctness/useExhaustiveDependencies: each chat has times of its own
  const timeOf = useMemo(createMessageTimes, [sessionId]);

  if (error) {
    return (
      <div className="p-4">
        <WorkspaceError
          message={formatApiError(error, locale)}
          retryLabel={locale === "en" ? "Retry" : "重试"}
          onRetry={reload}
          pending={loading}
        />
      </div>
    );
  }
  if (!value) return null;
  const { session, messages } = value;
  return (
    // Reversed, it begins at its end.
    <div className="@container flex min-h-0 flex-1 flex-col-reverse overflow-y-auto">
      <div className="mx-auto w-full max-w-[calc(var(--reading-column)+6.5rem)] p-4">
        <DesktopMessageList
          messages={messages}
          sessionId={sessionId}
          isStreaming={false}
          agent={{ name: session.agentName ?? "", avatarUrl: session.agentAvatarUrl }}
          user={{
            name: resolveUserDisplayName(profile, true, text),
            avatarUrl: profile?.avatarUrl,
          }}
          resolveMessageCreatedAt={timeOf}
        />
      </div>
    </div>
  );
}
