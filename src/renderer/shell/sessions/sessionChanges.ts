import { useCallback, useState } from "react";
import { useNavigate } from "react-router";
import { setFocusedPaneSession } from "@/renderer/chat/workspace/splitLayout";
import {
  archiveChatSession,
  type ChatSessionSummary,
  renameChatSession,
} from "@/renderer/client/chats/chatSessions";
import {
  getDesktopAgentSessionsState,
  publishDesktopAgentSessions,
} from "@/renderer/client/chats/chatSessionsStore";
import { removeSessionLocalEntry } from "@/renderer/client/chats/sessionLocalSettings";
import { zavikConfig } from "@/renderer/client/config";
import { formatApiError } from "@/renderer/client/errors";
import type { ServiceCredentials } from "@/renderer/client/http";
import { desktopAuth } from "@/renderer/client/session/auth";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { loadDesktopAgentSessions } from "./sessionList";
import { isDesktopSessionViewed, markDesktopSessionsViewed } from "./viewedSessions";

/** How long a row takes to leave the list, as the style sheet has it (`--motion-exit`). */
const ARCHIVE_EXIT_MS = 180;

function archiveExitDelayMs() {
  return matchMedia("(prefers-reduced-motion: reduce)").matches ? 0 : ARCHIVE_EXIT_MS;
}

/** Changes a chat at the service, then at once in the shared list. */
async function change(
  send: (credentials: ServiceCredentials) => Promise<unknown>,
  apply: (sessions: ChatSessionSummary[]) => ChatSessionSummary[],
) {
  const scope = memberSignal();
  const auth = await desktopAuth();
  if (!auth) throw new Error(getDesktopAgentMessages(readStoredLocale()).notSignedIn);
  await send(auth);
  if (scope.aborted) return;
  const { sessions, activeSessionId } = getDesktopAgentSessionsState();
  publishDesktopAgentSessions(apply(sessions), activeSessionId);
}

async function renameSession(session: ChatSessionSummary, title: string) {
  const { id } = session;
  const viewed = isDesktopSessionViewed(session);
  await change(
    (credentials) => renameChatSession(zavikConfig.apiBaseUrl, id, title, credentials),
    (sessions) => sessions.map((each) => (each.id === id ? { ...each, title } : each)),
  );
  await loadDesktopAgentSessions();
  // To the service a new title is a change of the chat, but it brings nothing to read.
  if (viewed) markDesktopSessionsViewed(getDesktopAgentSessionsState().sessions, id);
}

/** Settles when the row has had the time to leave. */
async function archiveSession(id: string) {
  const exit = new Promise((resolve) => setTimeout(resolve, archiveExitDelayMs()));
  await change(
    (credentials) =>
      Promise.all([archiveChatSession(zavikConfig.apiBaseUrl, id, credentials), exit]),
    (sessions) => sessions.filter((session) => session.id !== id),
  );
  removeSessionLocalEntry(id);
  void loadDesktopAgentSessions();
}

/** What the user changes in the list of chats. The functions stay the same between drawings. */
export function useSessionChanges() {
  const navigate = useNavigate();
  const [error, setError] = useState<string | null>(null);
  const [archivingId, setArchivingId] = useState<string | null>(null);

  const attempt = useCallback(async (work: () => Promise<void>) => {
    setError(null);
    await work().catch((failure) => setError(formatApiError(failure)));
  }, []);

  const rename = useCallback(
    (session: ChatSessionSummary, title: string) => attempt(() => renameSession(session, title)),
    [attempt],
  );

  const archive = useCallback(
    async ({ id }: ChatSessionSummary) => {
      if (archivingId) return;
      setArchivingId(id);
      await attempt(async () => {
        await archiveSession(id);
        if (getDesktopAgentSessionsState().activeSessionId !== id) return;
        setFocusedPaneSession(null);
        await navigate("/agent");
      });
      setArchivingId(null);
    },
    [archivingId, attempt, navigate],
  );

  return { error, archivingId, rename, archive };
}
