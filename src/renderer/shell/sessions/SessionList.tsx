import { useEffect, useState } from "react";
import { useLocation } from "react-router";
import { isAskedIn, useDesktopLocalApprovalStore } from "@/renderer/approvals/localApprovals";
import { useShownSessionIds } from "@/renderer/chat/workspace/splitLayout";
import type { ChatSessionSummary } from "@/renderer/client/chats/chatSessions";
import { chatSessions, useDesktopAgentSessions } from "@/renderer/client/chats/chatSessionsStore";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { LongList } from "@/renderer/kit/LongList";
import { Skeleton, SpokenStatus } from "@/renderer/kit/Status";
import { useJustShown } from "@/renderer/kit/settled";
import { isAgentRoute } from "../navigation";
import { loadDesktopAgentSessions, useOpenSessionId, useWholeList } from "./chatList";
import { SessionRow } from "./SessionRow";
import { useSessionChanges } from "./sessionChanges";
import { formatDesktopSessionRelativeTime } from "./sessionTime";
import { isDesktopSessionUnread, useViewedSessions } from "./viewedSessions";

/** The time labels tell whole minutes. The clock stands while nobody can see them. */
function useMinuteClock() {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const tick = () => document.hidden || setNow(Date.now());
    const timer = setInterval(tick, 60_000);
    document.addEventListener("visibilitychange", tick);
    window.addEventListener("focus", tick);
    return () => {
      clearInterval(timer);
      document.removeEventListener("visibilitychange", tick);
      window.removeEventListener("focus", tick);
    };
  }, []);
  return now;
}

function matches({ title, preview = "" }: ChatSessionSummary, words: string) {
  return title.toLowerCase().includes(words) || preview.toLowerCase().includes(words);
}

/** The chats that match the search, all of them for an empty one. */
export function SessionList({ search }: { search: string }) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const { sessions, runningSessionIds } = useDesktopAgentSessions();
  const list = chatSessions.use();
  const viewedAt = useViewedSessions();
  const now = useMinuteClock();
  const changes = useSessionChanges();
  const openSessionId = useOpenSessionId();
  const approvals = useDesktopLocalApprovalStore();
  const isChatScreen = isAgentRoute(useLocation().pathname);
  const shownIds = useShownSessionIds();

  function stateOf({ id, updatedAt, activeRunId }: ChatSessionSummary) {
    // An agent that waits for the user does not work on.
    if (id !== openSessionId && isAskedIn(approvals, id)) return "unread";
    if (runningSessionIds.has(id) || activeRunId) return "running";
    const unread = id !== openSessionId && isDesktopSessionUnread(updatedAt, viewedAt[id]);
    return unread ? "unread" : null;
  }

  /** A pane tells of its own chat, and a notice of questions in others. */
  const isSaidElsewhere = ({ id }: ChatSessionSummary) =>
    (isChatScreen && shownIds.includes(id)) || isAskedIn(approvals, id);

  const words = search.trim().toLowerCase();
  const found = sessions.filter((session) => matches(session, words));
  useWholeList(words !== "");
  const isLeaving = ({ id }: ChatSessionSummary) => changes.leavingIds.includes(id);
  const staying = found.filter((session) => !isLeaving(session));
  const justMoved = useJustShown(staying.map(({ id }) => id).join(" "));

  return (
    <>
      {changes.error && (
        <p role="alert" className="wrap-anywhere px-2 py-1 text-destructive text-xs">
          {changes.error}
        </p>
      )}
      <LoadedContent
        of={{ ...list, reload: () => loadDesktopAgentSessions() }}
        className="my-1"
        placeholder={
          <div className="grid gap-4 py-2 pr-2 pl-8">
            <Skeleton className="w-4/5" />
            <Skeleton className="w-3/5" />
            <Skeleton className="w-2/3" />
          </div>
        }
        empty={
          found.length === 0 && (
            <SpokenStatus className="truncate py-1 pl-8 text-muted-foreground">
              {words ? text.noMatchingSessions : text.noSessions}
            </SpokenStatus>
          )
        }
      >
        <ul>
          {/* What has been scrolled through in a search goes with it. */}
          <LongList key={words ? "search" : "latest"} rows={found}>
            {(session) => (
              <SessionRow
                key={session.id}
                session={session}
                open={session.id === openSessionId}
                state={stateOf(session)}
                isSaidElsewhere={isSaidElsewhere(session)}
                time={formatDesktopSessionRelativeTime(session.updatedAt, now)}
                leaving={isLeaving(session)}
                onRename={changes.rename}
                onArchive={justMoved ? undefined : changes.archive}
              />
            )}
          </LongList>
        </ul>
      </LoadedContent>
    </>
  );
}
