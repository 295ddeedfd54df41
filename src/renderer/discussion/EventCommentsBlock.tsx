import { ChevronDown } from "lucide-react";
import {
  type Ref,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import type { EventDiscussion } from "@/renderer/client/events/eventComments";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { useKeyLayer } from "@/renderer/kit/keys";
import { CollapseButton } from "./comments/CollapseButton";
import { CommentComposer } from "./comments/CommentComposer";
import { loadTextField } from "./comments/CommentForm";
import { CommentThread } from "./comments/CommentThread";
import { SentComment } from "./comments/SentComment";
import { type Discussion, DiscussionContext, useDiscussion } from "./comments/useDiscussion";
import { isBlank, useWriting } from "./comments/writings";
import { EventExpandRegion } from "./EventExpandRegion";
import { EventRelationsPanel } from "./EventRelationsPanel";
import { MentionCandidatesContext, useCandidateLists } from "./mentions/candidates";

const EVENT_COMMENT_THREAD_BATCH_SIZE = 3;

export interface EventCommentsHandle {
  openComments(): void;
  toggleComments(): void;
  /** Loads the comments ahead of their opening. */
  warmComments(): void;
  /** Shows where the event is bound to others, in place of the comments. */
  openRelations(): void;
  /** The whole discussion, for a copy of the event; null until it is loaded. */
  getExportPayload(): EventDiscussion | null;
}

interface PanelProps {
  discussion: Discussion;
  variant: "feed" | "screen";
  onCollapse(): void;
}

/** The threads, the newest last. A card of the feed begins with the newest few. */
function Threads({ discussion, variant, onCollapse }: PanelProps) {
  const text = getTimelineUiMessages(useLocale().locale);
  const threads = discussion.loaded.value?.threads ?? [];
  const beforeNewest = Math.max(threads.length - EVENT_COMMENT_THREAD_BATCH_SIZE, 0);
  // What is shown stays when newer ones come: somebody may be reading or changing it.
  const [earlier, setEarlier] = useState(variant === "screen" ? 0 : beforeNewest);
  const hidden = Math.min(earlier, beforeNewest);
  const next = Math.min(EVENT_COMMENT_THREAD_BATCH_SIZE, hidden);
  if (threads.length === 0) return null;
  return (
    <>
      {hidden > 0 && (
        <Button
          variant="ghost"
          size="xs"
          className="w-full"
          onClick={() => setEarlier(hidden - next)}
        >
          <ChevronDown />
          {text.commentsShowEarlier(next)}
        </Button>
      )}
      <DiscussionContext value={discussion}>
        {/* What can be done with a comment rests meanwhile, without drawing them all anew. */}
        <div data-saving={discussion.saving || undefined} className="contents">
          {threads.slice(hidden).map((root) => (
            <CommentThread key={root.id} root={root} discussion={discussion} variant={variant} />
          ))}
        </div>
      </DiscussionContext>
      {variant === "screen" && (
        <div className="flex justify-end">
          <CollapseButton onCollapse={onCollapse} />
        </div>
      )}
    </>
  );
}

function OpenPanel({ discussion, variant, onCollapse }: PanelProps) {
  const text = getTimelineUiMessages(useLocale().locale);
  const { eventId, loaded, error } = discussion;
  const { commentsClosed = false, closedReason, threads = [] } = loaded.value ?? {};
  const hasUnsent = useWriting(eventId, (writing) => !isBlank(writing));
  const sent = useWriting(eventId, (writing) => writing.sent);
  return (
    <div className="flex flex-col gap-4 pt-2.5">
      {commentsClosed && (
        <p className="text-muted-foreground text-xs">
          <span className="text-warning">{text.commentsClosedBadge}</span>
          {closedReason && ` · ${closedReason}`}
        </p>
      )}
      <LoadedContent of={loaded} failure={text.commentsLoadFailed}>
        <Threads discussion={discussion} variant={variant} onCollapse={onCollapse} />
      </LoadedContent>
      {sent && <SentComment body={sent.body} />}
      {error && (
        // In view in a long discussion, too, wherever the order was given.
        <p role="alert" className="sticky bottom-0 z-1 bg-background py-1 text-destructive text-xs">
          {error}
        </p>
      )}
      {(!commentsClosed || hasUnsent) && (
        <CommentComposer
          discussion={discussion}
          rows={variant === "screen" ? 2 : 1}
          isClosed={commentsClosed}
          onCollapse={variant === "feed" && threads.length > 0 ? onCollapse : undefined}
        />
      )}
    </div>
  );
}

interface CollapsedBarProps {
  count: number;
  onOpen(): void;
}

/** Stands on the event's own screen while its comments are closed. */
function CollapsedBar({ count, onOpen }: CollapsedBarProps) {
  const text = getTimelineUiMessages(useLocale().locale);
  const bar = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    // What had the focus in the comments is about to go.
    const block = bar.current?.closest("[data-discussion]");
    if (block?.contains(document.activeElement)) button.current?.focus();
  }, []);
  return (
    <div ref={bar} className="flex items-center gap-1.5 py-2 text-muted-foreground">
      {text.comments}
      {count > 0 && <span className="tabular-nums">· {count}</span>}
      <Button ref={button} variant="ghost" size="xs" className="ml-auto" onClick={onOpen}>
        <ChevronDown />
        {text.readMore}
      </Button>
    </div>
  );
}

const countComments = ({ threads }: EventDiscussion) =>
  threads.reduce((count, { replies }) => count + 1 + replies.length, 0);

interface EventCommentsBlockProps {
  ref: Ref<EventCommentsHandle>;
  eventId: string;
  /** False for an event whose discussion is not kept. */
  commentsPersisted: boolean;
  /** Changes when something has happened there, so that no old comments stay. */
  version?: string;
  /** Under a card of the feed, or on the event's own screen. */
  variant: "feed" | "screen";
  onCommentsOpenChange?(isOpen: boolean): void;
  /** Told after every load how many comments there are. */
  onCommentsSeen?(count: number): void;
}

/** The discussion of an event, closed at first in the feed and open on the event's own screen. */
export function EventCommentsBlock(props: EventCommentsBlockProps) {
  const { ref, eventId, commentsPersisted, version, variant } = props;
  const { onCommentsOpenChange, onCommentsSeen } = props;
  const text = getTimelineUiMessages(useLocale().locale);
  const [isOpen, setIsOpen] = useState(variant === "screen");
  const [hasRelations, setHasRelations] = useState(false);
  const [isWarm, setIsWarm] = useState(isOpen);
  const block = useRef<HTMLDivElement>(null);
  const candidates = useCandidateLists(eventId, isOpen);
  const discussion = useDiscussion(eventId, commentsPersisted && isWarm, candidates, version);
  const { value, error, loading, reload } = discussion.loaded;

  useEffect(() => {
    if (isWarm) void loadTextField();
  }, [isWarm]);

  function warmComments() {
    setIsWarm(true);
    if (error !== undefined && !loading) void reload();
  }
  function show(comments: boolean, relations: boolean) {
    if (comments) warmComments();
    setIsOpen(comments);
    setHasRelations(relations);
  }
  useImperativeHandle(ref, () => ({
    openComments: () => show(true, false),
    toggleComments: () => show(!isOpen, false),
    warmComments,
    openRelations: () => commentsPersisted && show(false, true),
    getExportPayload: () => value ?? null,
  }));

  useLayoutEffect(() => onCommentsOpenChange?.(isOpen), [isOpen, onCommentsOpenChange]);
  const tellSeen = useEffectEvent((count: number) => onCommentsSeen?.(count));
  useEffect(() => {
    if (value) tellSeen(countComments(value));
  }, [value]);

  // Every open discussion closes, so the key goes on to the next.
  useKeyLayer(({ key }) => {
    if (key === "Escape") show(false, false);
    return false;
  }, isOpen || hasRelations);

  useEffect(() => {
    if (!hasRelations) return;
    const leave = ({ target }: PointerEvent) => {
      if (!block.current?.contains(target as Node)) setHasRelations(false);
    };
    document.addEventListener("pointerdown", leave);
    return () => document.removeEventListener("pointerdown", leave);
  }, [hasRelations]);

  return (
    <MentionCandidatesContext value={candidates}>
      <div ref={block} data-discussion className={cn(variant === "screen" && "border-t")}>
        {hasRelations && <EventRelationsPanel eventId={eventId} />}
        {variant === "screen" && !isOpen && (
          <CollapsedBar
            count={value ? countComments(value) : 0}
            onOpen={() => show(true, hasRelations)}
          />
        )}
        <EventExpandRegion isOpen={isOpen}>
          {commentsPersisted ? (
            <OpenPanel
              discussion={discussion}
              variant={variant}
              onCollapse={() => setIsOpen(false)}
            />
          ) : (
            <p className="pt-2.5 text-muted-foreground text-xs">{text.demoDataNoSave}</p>
          )}
        </EventExpandRegion>
      </div>
    </MentionCandidatesContext>
  );
}
