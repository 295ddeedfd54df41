import type { ChatSessionSummary } from "@/renderer/client/chats/chatSessions";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";

/** Session id to the time of the last change that the user has seen. */
type ViewedTimes = Readonly<Record<string, string>>;

type ViewedSession = Pick<ChatSessionSummary, "id" | "updatedAt">;

/**
 * In place of a time, while the user's own change is not listed yet. A restart drops it, and what is then
 * listed counts as seen.
 */
const OWN_CHANGE = "";

function checkTimes(stored: unknown): ViewedTimes | undefined {
  if (typeof stored !== "object" || !stored || Array.isArray(stored)) return undefined;
  return Object.fromEntries(
    Object.entries(stored).filter(([, time]) => typeof time === "string" && time !== OWN_CHANGE),
  );
}

const viewedTimes = createOwnedStore<ViewedTimes>(() => ({}), {
  key: "zavik.desktop.sessionViewedAt",
  check: checkTimes,
});

export const useViewedSessions = viewedTimes.use;

/** The open chat counts as read up to its last change, and so does one that is seen first. */
export function markDesktopSessionsViewed(sessions: ViewedSession[], openSessionId: string | null) {
  const before = viewedTimes.get();
  const news = sessions.filter(({ id, updatedAt }) => {
    const isNewsInView = id === openSessionId && before[id] !== updatedAt;
    return before[id] === undefined || (isNewsInView && before[id] !== OWN_CHANGE);
  });
  if (news.length === 0) return;
  const seen = Object.fromEntries(news.map(({ id, updatedAt }) => [id, updatedAt]));
  viewedTimes.set({ ...before, ...seen });
}

/** To the service a new title is a change of the chat, but it brings nothing to read. */
export function beginOwnChange(sessionId: string) {
  viewedTimes.set((times) => ({ ...times, [sessionId]: OWN_CHANGE }));
}

export function endOwnChange(sessionId: string, sessions: ViewedSession[]) {
  viewedTimes.set(({ [sessionId]: _ended, ...others }) => others);
  markDesktopSessionsViewed(sessions, null);
}

export function isDesktopSessionUnread(updatedAt: string, viewedAt: string | undefined) {
  return Date.parse(updatedAt) > Date.parse(viewedAt ?? "");
}

export function isDesktopSessionViewed({ id, updatedAt }: ViewedSession) {
  return !isDesktopSessionUnread(updatedAt, viewedTimes.get()[id]);
}
