import { RefreshCw } from "lucide-react";
import { useCallback } from "react";
import { useNavigate } from "react-router";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { buildFeedEventPath } from "@/renderer/client/links/inAppPaths";
import { getHomeFeedUi } from "@/renderer/i18n/homeFeed";
import { useLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Button } from "@/renderer/kit/Button";
import { formatFeedRelativeTime } from "@/renderer/kit/dates";
import { Bead, Skeleton } from "@/renderer/kit/Status";
import { SteadyList } from "@/renderer/kit/SteadyList";
import { WorkspaceEmpty, WorkspaceHeader, WorkspacePage } from "@/renderer/kit/WorkspacePage";
import { timeOfEvent } from "./EventByline";
import { FeedEventCard } from "./FeedEventCard";
import { useFeedPage } from "./useFeedPage";

function FeedSkeleton() {
  return (
    <div aria-hidden className="flex flex-col gap-8">
      {["first", "second", "third"].map((row) => (
        <div key={row} className="flex gap-3">
          <Skeleton className="size-9 rounded-full" />
          <div className="flex flex-1 flex-col gap-2.5 pt-1">
            <Skeleton className="w-1/4" />
            <Skeleton className="w-11/12" />
            <Skeleton className="w-1/2" />
          </div>
        </div>
      ))}
    </div>
  );
}

export function FeedPage() {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const ui = getHomeFeedUi(locale);
  const { feed, events = [], refreshing, refresh, loadMore, ...filter } = useFeedPage();
  const { unreadOnly, setUnreadOnly, followDiscussion } = filter;
  const list = feed.value;

  const navigate = useNavigate();
  const openEvent = useCallback(
    ({ id, slug }: { id: string; slug?: string }) =>
      void navigate(buildFeedEventPath(slug?.trim() || id), { state: { eventId: id } }),
    [navigate],
  );

  const unread = events.filter(({ isUnread }) => isUnread).length;
  const unreadLabel = unread > 0 && formatDesktopPagesMessage(text.feedUnreadCount, { n: unread });
  const description = unreadOnly
    ? unreadLabel || text.feedNoUnreadNow
    : [unreadLabel, text.feedSubtitle].filter(Boolean).join(" · ");

  return (
    <WorkspacePage>
      <WorkspaceHeader
        title={text.feedTitle}
        description={description}
        actions={
          <>
            <Button
              variant="ghost"
              size="sm"
              aria-pressed={unreadOnly}
              className="aria-pressed:text-foreground"
              onClick={() => setUnreadOnly(!unreadOnly)}
            >
              <Bead state={unreadOnly ? "unread" : "offline"} className="mr-0.5" />
              {ui.filterUnreadOnly}
            </Button>
            <Button
              variant="outline"
              size="sm"
              busy={refreshing}
              aria-label={refreshing ? text.feedRefreshing : undefined}
              onClick={refresh}
            >
              <RefreshCw />
              {getDesktopShellMessages(locale).refresh}
            </Button>
          </>
        }
      />
      <LoadedContent
        of={{ ...feed, error: feed.error ?? list?.moreError, reload: refresh }}
        placeholder={<FeedSkeleton />}
        empty={
          events.length === 0 &&
          !list?.nextCursor && (
            <WorkspaceEmpty
              title={unreadOnly ? text.feedEmptyUnreadTitle : ui.emptyNoEvents}
              description={unreadOnly ? text.feedEmptyUnreadDesc : text.feedEmptyAllDesc}
            />
          )
        }
      >
        <SteadyList>
          {events.map((event) => (
            <FeedEventCard
              key={event.id}
              event={event}
              age={formatFeedRelativeTime(timeOfEvent(event), locale)}
              onOpen={openEvent}
              onDiscussion={followDiscussion}
            />
          ))}
        </SteadyList>
        <footer className="flex flex-col items-center gap-2 text-muted-foreground">
          {!list?.nextCursor && text.feedEndOfTimeline}
          {list?.nextCursor && (
            <>
              {list.moreError === undefined ? (
                text.feedLoadMoreHint
              ) : (
                <span className="text-destructive">{text.feedLoadMoreError}</span>
              )}
              <Button variant="outline" size="sm" busy={list.loadingMore} onClick={loadMore}>
                {ui.loadMoreButton}
              </Button>
            </>
          )}
        </footer>
      </LoadedContent>
    </WorkspacePage>
  );
}
