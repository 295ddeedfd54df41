import { dequal } from "dequal";
import { MessageCircle } from "lucide-react";
import { memo, useCallback, useRef, useState } from "react";
import { FEED_PREVIEW_LENGTH } from "@/renderer/client/events/eventPreview";
import {
  type FeedEventSummary,
  type FeedUnreadChild,
  resolveFeedUnreadChildren,
} from "@/renderer/client/events/feedEvents";
import {
  EventCommentsBlock,
  type EventCommentsHandle,
} from "@/renderer/discussion/EventCommentsBlock";
import { useLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { Button } from "@/renderer/kit/Button";
import { buildFeedCommentToolbar } from "./commentToolbar";
import { EventByline } from "./EventByline";
import { EventPublisherAvatar } from "./EventPublisherAvatar";
import { FeedEventMediaGrid } from "./FeedEventMediaGrid";

interface FeedEventCardProps {
  event: FeedEventSummary;
  /** How long ago something last happened there, which goes on while the event stays the same. */
  age: string;
  /** Also opens the event's new children. */
  onOpen(event: Pick<FeedUnreadChild, "id"> & { slug?: string }): void;
  /** Told when somebody opens or closes the discussion. */
  onDiscussion(eventId: string, isOpen: boolean): void;
}

/** An event in the feed, with its discussion below it. It is drawn anew only when it has news. */
export const FeedEventCard = memo(function FeedEventCard(props: FeedEventCardProps) {
  const { event, age, onOpen, onDiscussion } = props;
  const { id } = event;
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const unreadChildren = resolveFeedUnreadChildren(event);
  const discussion = useRef<EventCommentsHandle>(null);
  const commentButton = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  /** How many comments have been loaded, and for which state of the event. */
  const [seen, setSeen] = useState<{ event: FeedEventSummary; count: number }>();
  const toolbar = buildFeedCommentToolbar(
    seen?.event === event ? seen.count : event.commentsCount,
    seen ? 0 : event.unreadCommentsCount,
    locale,
  );

  const followOpening = useCallback(
    (isOpen: boolean) => {
      setIsOpen(isOpen);
      onDiscussion(id, isOpen);
      // What had the focus in the discussion is about to go.
      const card = commentButton.current?.closest("li");
      if (!isOpen && card?.contains(document.activeElement)) commentButton.current?.focus();
    },
    [id, onDiscussion],
  );

  return (
    <li data-place={id} className="flex gap-3 border-t py-4 first:border-0 first:pt-0">
      <EventPublisherAvatar event={event} />
      <div className="min-w-0 flex-1">
        <EventByline event={event} age={age} />
        <div className="wrap-anywhere relative">
          <button
            type="button"
            aria-label={formatDesktopPagesMessage(text.feedOpenEventAria, { title: event.title })}
            // The preview is pressed, too, but is no part of the name.
            className="block w-full rounded-sm text-left after:absolute after:inset-0"
            // A double click is one step in the history.
            onClick={({ detail }) => detail < 2 && onOpen(event)}
          >
            <h2 className="mt-0.5 text-base/normal">{event.title}</h2>
          </button>
          {event.bodyPreview && (
            <p className="mt-0.5 text-sm/[1.65] text-soft-foreground">
              {event.bodyPreview}
              {event.bodyPreview.length === FEED_PREVIEW_LENGTH && "…"}
            </p>
          )}
        </div>
        {event.mediaPreview && (
          <div className="mt-2.5">
            <FeedEventMediaGrid mediaPreview={event.mediaPreview} />
          </div>
        )}
        {unreadChildren.length > 0 && (
          <ul className="mt-2.5 flex flex-col gap-1">
            {unreadChildren.map((child) => (
              <li key={child.key}>
                <button
                  type="button"
                  className="flex max-w-full items-center gap-2 rounded-sm text-soft-foreground hover:text-foreground"
                  onClick={({ detail }) => detail < 2 && onOpen(child)}
                >
                  <span className="rounded-sm bg-bead-unread/14 px-1 font-semibold text-3xs/4 text-link">
                    {getTimelineUiMessages(locale).childNewBadge}
                  </span>
                  <span className="truncate">{child.title}</span>
                </button>
              </li>
            ))}
          </ul>
        )}
        <Button
          ref={commentButton}
          variant="ghost"
          size="xs"
          title={toolbar.ariaLabel}
          aria-expanded={isOpen}
          className="-ml-2 mt-2 tabular-nums"
          onPointerEnter={() => discussion.current?.warmComments()}
          onFocus={() => discussion.current?.warmComments()}
          onClick={() => discussion.current?.toggleComments()}
        >
          <MessageCircle className="size-3.5" />
          <span className="sr-only">{toolbar.ariaLabel}</span>
          {toolbar.commentCount && <span aria-hidden>{toolbar.commentCount}</span>}
          {toolbar.unreadDelta && (
            <span aria-hidden className="text-link">
              +{toolbar.unreadDelta}
            </span>
          )}
        </Button>
        <EventCommentsBlock
          ref={discussion}
          eventId={event.id}
          commentsPersisted={event.commentsPersisted}
          version={`${event.lastActivityAt} ${event.commentsCount}`}
          variant="feed"
          onCommentsOpenChange={followOpening}
          onCommentsSeen={(count) => setSeen({ event, count })}
        />
      </div>
    </li>
  );
}, dequal);
