import { useEffect } from "react";
import { listChatSessions } from "@/renderer/client/chats/chatSessions";
import {
  clearDesktopAgentSessions,
  getDesktopAgentSessionsState,
  publishDesktopAgentSessions,
  publishDesktopAgentSessionsError,
  useDesktopAgentSessions,
} from "@/renderer/client/chats/chatSessionsStore";
import { pruneSessionLocalEntries } from "@/renderer/client/chats/sessionLocalSettings";
import { zavikConfig } from "@/renderer/client/config";
import { formatApiError, isRetryableDesktopFetchError } from "@/renderer/client/errors";
import { latestOnly } from "@/renderer/client/loading";
import { desktopAuth, useAuth } from "@/renderer/client/session/auth";
import { subscribeDesktopOrganizationSwitch } from "@/renderer/client/session/organizations";
import { markDesktopSessionsViewed } from "./viewedSessions";

const RETRY_DELAYS_MS = [400, 1200];
/** A shorter page may be taken for the whole list. */
const SHORTEST_FULL_PAGE = 30;

async function requestSessions() {
  const auth = await desktopAuth();
  return auth && listChatSessions(zavikConfig.apiBaseUrl, auth);
}

async function requestWithRetries(
  signal: AbortSignal,
  [delay, ...laterDelays] = RETRY_DELAYS_MS,
): ReturnType<typeof requestSessions> {
  try {
    return await requestSessions();
  } catch (error) {
    if (delay === undefined || signal.aborted || !isRetryableDesktopFetchError(error)) throw error;
    await new Promise((resolve) => setTimeout(resolve, delay));
    return requestWithRetries(signal, laterDelays);
  }
}

const attempts = latestOnly();

/** Brings the shared list of chats up to date. A load that fails leaves the chats in place. */
export async function loadDesktopAgentSessions() {
  const signal = attempts.start();
  try {
    const page = await requestWithRetries(signal);
    if (signal.aborted) return;
    if (!page) {
      clearDesktopAgentSessions();
      return;
    }
    const { sessions, hasMore } = page;
    pruneSessionLocalEntries(
      sessions.map(({ id }) => id),
      { listComplete: sessions.length < SHORTEST_FULL_PAGE && !hasMore },
    );
    publishDesktopAgentSessions(sessions, getDesktopAgentSessionsState().activeSessionId);
  } catch (error) {
    if (!signal.aborted) publishDesktopAgentSessionsError(formatApiError(error));
  }
}

/** Keeps the list of chats for as long as the frame stands, whether or not the rail shows it. */
export function useDesktopAgentSessionsHost() {
  const { isSignedIn, loading } = useAuth();
  const reloadRequestId = useDesktopAgentSessions((state) => state.reloadRequestId);
  const sessions = useDesktopAgentSessions((state) => state.sessions);
  const activeSessionId = useDesktopAgentSessions((state) => state.activeSessionId);

  // biome-ignore lint/correctness/useExhaustiveDependencies: every request to reload counts
  useEffect(() => {
    if (isSignedIn) void loadDesktopAgentSessions();
    else if (!loading) clearDesktopAgentSessions();
  }, [isSignedIn, loading, reloadRequestId]);

  useEffect(
    () =>
      subscribeDesktopOrganizationSwitch(() => {
        clearDesktopAgentSessions();
        void loadDesktopAgentSessions();
      }),
    [],
  );

  useEffect(
    () => markDesktopSessionsViewed(sessions, activeSessionId),
    [sessions, activeSessionId],
  );
}
