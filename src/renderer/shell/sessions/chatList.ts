import { useEffect } from "react";
import { useLocation } from "react-router";
import { useFocusedSessionId } from "@/renderer/chat/workspace/splitLayout";
import {
  type ChatSessionPage,
  type ChatSessionSummary,
  listChatSessions,
} from "@/renderer/client/chats/chatSessions";
import { chatSessions, useDesktopAgentSessions } from "@/renderer/client/chats/chatSessionsStore";
import { isRetryableDesktopFetchError } from "@/renderer/client/errors";
import { useFollowed, useRenewed } from "@/renderer/client/loading";
import { askPatiently } from "@/renderer/client/patience";
import { useMember } from "@/renderer/client/session/memberScope";
import { isAgentRoute } from "../navigation";
import { markDesktopSessionsViewed } from "./viewedSessions";

/** While somebody searches, the list holds all chats and not only the latest. */
let isSearched = false;

/** Thousands of chats take long to come, and each may be the one that is looked for. */
function showOlder(older: ChatSessionSummary[]) {
  chatSessions.put((known) => {
    const ids = new Set(known.map(({ id }) => id));
    return [...known, ...older.filter(({ id }) => !ids.has(id))];
  });
}

async function withOlder(
  page: ChatSessionPage,
  signal: AbortSignal,
): Promise<ChatSessionSummary[]> {
  signal.throwIfAborted();
  const { sessions, nextCursor: cursor } = page;
  if (!cursor) return sessions;
  const older = await listChatSessions({ cursor });
  signal.throwIfAborted();
  showOlder(older.sessions);
  return [...sessions, ...(await withOlder(older, signal))];
}

/** Brings the shared list of chats up to date. A load that fails leaves the chats in place. */
export function loadDesktopAgentSessions(outdated?: boolean) {
  return chatSessions.load(async (signal) => {
    const isFinal = (error: unknown) => signal.aborted || !isRetryableDesktopFetchError(error);
    const page = await askPatiently(() => listChatSessions(), isFinal);
    return isSearched ? withOlder(page, signal) : page.sessions;
  }, outdated);
}

export function useWholeList(isWanted: boolean) {
  useEffect(() => {
    if (!isWanted) return;
    isSearched = true;
    void loadDesktopAgentSessions(true);
    return () => {
      isSearched = false;
    };
  }, [isWanted]);
}

/** The chat that the user has in front of them; none on another screen. */
export function useOpenSessionId() {
  const focused = useFocusedSessionId();
  return isAgentRoute(useLocation().pathname) ? focused : null;
}

/** Keeps the list of chats for as long as the frame stands, whether or not the rail shows it. */
export function useDesktopAgentSessionsHost() {
  const member = useMember();
  const reloadRequestId = useDesktopAgentSessions((state) => state.reloadRequestId);
  const sessions = useDesktopAgentSessions((state) => state.sessions);
  const openSessionId = useOpenSessionId();

  // biome-ignore lint/correctness/useExhaustiveDependencies: every request to reload counts
  useEffect(() => {
    if (member) void loadDesktopAgentSessions();
  }, [member, reloadRequestId]);

  // Whoever comes from another computer looks for what they have begun there.
  useRenewed(chatSessions);

  // A link may lead to a chat that has begun elsewhere since.
  useEffect(() => {
    const { value, loading } = chatSessions.get();
    const isNew = value && !loading && !value.some(({ id }) => id === openSessionId);
    if (openSessionId && isNew) void loadDesktopAgentSessions();
  }, [openSessionId]);

  // What no pane shows tells nobody when it has ended.
  const isAnsweringUnseen = useDesktopAgentSessions(({ sessions, runningSessionIds }) =>
    sessions.some(({ id, activeRunId }) => activeRunId && !runningSessionIds.has(id)),
  );
  useFollowed(chatSessions, isAnsweringUnseen);

  // The list may be there before it is known whose it is.
  useEffect(() => {
    if (member) markDesktopSessionsViewed(sessions, openSessionId);
  }, [member, sessions, openSessionId]);
}
