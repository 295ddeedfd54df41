import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { NavigationType, useNavigationType } from "react-router";
import { fetchFeedPage } from "@/renderer/client/events/events";
import type { FeedEventPage } from "@/renderer/client/events/feedEvents";
import { applyRememberedRead, readEvents } from "@/renderer/client/events/readEvents";
import { keepRows } from "@/renderer/client/keptRows";
import { useLoaded, useRenewed } from "@/renderer/client/loading";
import { inMemberScope } from "@/renderer/client/session/memberScope";
import { awaitsAnswer } from "@/renderer/discussion/comments/awaitedAnswers";
import { hasWritings } from "@/renderer/discussion/comments/writings";
import { useLocale } from "@/renderer/i18n/locale";
import { useAction } from "@/renderer/kit/action";
import { appendPage, endLike, goesAsFar } from "./feedList";

const DEFAULT_LIMIT = 20;

interface FeedList extends FeedEventPage {
  unreadOnly: boolean;
  loadingMore: boolean;
  /** Why the last further page has failed. */
  moreError?: unknown;
}

function fetchPage(unreadOnly: boolean, cursor?: string) {
  const filters = unreadOnly ? ({ unreadOnly: true } as const) : undefined;
  return fetchFeedPage({ limit: DEFAULT_LIMIT, cursor, filters });
}

/** What was shown when the user left the feed. */
const lastFeed = inMemberScope<{ list?: FeedList }>(() => ({}));

/** The feed as far as it is loaded, newest first. Whoever comes back to it finds it as it was. */
export function useFeedPage() {
  const { locale } = useLocale();
  const isReturn = useNavigationType() === NavigationType.Pop;
  const [before] = useState(() => (isReturn ? lastFeed().list : undefined));
  const [unreadOnly, setUnreadOnly] = useState(before?.unreadOnly ?? false);
  /** The user wants the first page and nothing else. */
  const isOrdered = useRef(false);
  const shownList = useRef(before);
  const openDiscussions = useRef(new Set<string>());
  const followDiscussion = useCallback((eventId: string, isOpen: boolean) => {
    openDiscussions.current[isOpen ? "add" : "delete"](eventId);
  }, []);
  /** Somebody reads the event's discussion, writes there, or waits for an answer. */
  const isInUse = (eventId: string) =>
    openDiscussions.current.has(eventId) || hasWritings(eventId) || awaitsAnswer(eventId);

  const feed = useLoaded<FeedList>(
    "feed",
    async (signal) => {
      let page = await fetchPage(unreadOnly);
      let withoutLast: FeedEventPage | undefined;
      signal.throwIfAborted();
      const shown = shownList.current;
      const goesOn = shown?.unreadOnly === unreadOnly && !isOrdered.current;
      // Any event may have been read or deleted elsewhere, and whoever is far down stays there.
      while (goesOn && page.nextCursor && !goesAsFar(page, shown)) {
        withoutLast = page;
        page = appendPage(page, await fetchPage(unreadOnly, page.nextCursor));
        signal.throwIfAborted();
      }
      const { events, nextCursor } = goesOn ? endLike(shown, page, withoutLast) : page;
      return {
        events: keepRows(events, shown?.events ?? [], isInUse),
        nextCursor,
        unreadOnly,
        loadingMore: goesOn && shown.loadingMore && shown.nextCursor === nextCursor,
      };
    },
    String(unreadOnly),
  );
  const { value, loading, reload, put } = feed;
  const list = value ?? before;
  useEffect(() => {
    if (!list) return;
    shownList.current = list;
    lastFeed().list = { ...list, loadingMore: false };
  }, [list]);
  useRenewed(feed);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the service writes some texts itself
  useEffect(() => {
    if (value) void reload();
  }, [locale]);

  const order = useAction();
  const refresh = () =>
    order.run(async () => {
      isOrdered.current = true;
      await reload();
      isOrdered.current = false;
    });
  /** What is loaded without having been asked for does not show. */
  const refreshing = loading && (feed.outdated || order.busy);

  async function loadMore() {
    if (!list?.nextCursor || list.loadingMore || refreshing) return;
    // What was there before can't go on by itself.
    if (!value) return void reload();
    // The list may end elsewhere by then.
    const change = (news: (list: FeedList) => Partial<FeedList>) =>
      put((now) => (now.nextCursor === list.nextCursor ? { ...now, ...news(now) } : now));
    change(() => ({ loadingMore: true, moreError: undefined }));
    try {
      const page = await fetchPage(list.unreadOnly, list.nextCursor);
      change((now) => ({ ...appendPage(now, page), loadingMore: false }));
    } catch (moreError) {
      change(() => ({ loadingMore: false, moreError }));
    }
  }

  const openings = readEvents.use();
  const events = useMemo(
    () => list && applyRememberedRead(list.events, openings),
    [list, openings],
  );
  return {
    feed: { ...feed, value: list },
    events,
    unreadOnly,
    setUnreadOnly,
    refreshing,
    refresh,
    loadMore,
    followDiscussion,
  };
}
