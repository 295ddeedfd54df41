import { ChevronDown } from "lucide-react";
import {
  type Ref,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useState,
} from "react";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { Button } from "@/renderer/kit/Button";
import { useKeyLayer } from "@/renderer/kit/keys";
import { CollapseButton } from "./comments/CollapseButton";
import { CommentComposer } from "./comments/CommentComposer";
import { CommentThread } from "./comments/CommentThread";
import { type Discussion, useDiscussion } from "./comments/useDiscussion";
import { isBlank, useWriting } from "./comments/writings";
import { ExpandRegion } from "./ExpandRegion";
import { MentionCandidatesContext, useCandidateLists } from "./mentions/candidates";

const EVENT_COMMENT_THREAD_BATCH_SIZE = 3;

export interface EventCommentsHandle {
  toggleComments(): void;
  /** Loads the comments ahead of their opening. */
  warmComments(): void;
}

interface PanelProps {
  discussion: Discussion;
  variant: "timeline" | "card";
  onCollapse(): void;
}

/** The threads, the newest last. A card of the feed begins with the newest few. */
function Threads({ discussion, variant, onCollapse }: PanelProps) {
  const text = getTimelineUiMessages(useLocale().locale);
  const [batches, setBatches] = useState(1);
  const threads = discussion.loaded.value?.threads ?? [];
  const limit = variant === "card" ? threads.length : EVENT_COMMENT_THREAD_BATCH_SIZE * batches;
  const hidden = Math.max(threads.length - limit, 0);
  if (threads.length === 0) return null;
  return (
    <>
      {hidden > 0 && (
        <Button
          variant="ghost"
          size="xs"
          className="w-full"
          onClick={() => setBatches(batches + 1)}
        >
          <ChevronDown />
          {text.commentsShowEarlier(Math.min(EVENT_COMMENT_THREAD_BATCH_SIZE, hidden))}
        </Button>
      )}
      {threads.slice(hidden).map((root) => (
        <CommentThread key={root.id} root={root} discussion={discussion} variant={variant} />
      ))}
      {variant === "card" && (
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
  const hasUnsent = !isBlank(useWriting(eventId));
  return (
    <div className="grid grid-cols-1 gap-4 pt-2.5">
      {commentsClosed && (
        <p className="text-muted-foreground text-xs">
          <span className="text-warning">{text.commentsClosedBadge}</span>
          {closedReason && ` · ${closedReason}`}
        </p>
      )}
      {error && (
        <p role="alert" className="text-destructive text-xs">
          {error}
        </p>
      )}
      <LoadedContent of={loaded} failure={text.commentsLoadFailed}>
        <Threads discussion={discussion} variant={variant} onCollapse={onCollapse} />
      </LoadedContent>
      {(!commentsClosed || hasUnsent) && (
        <CommentComposer
          discussion={discussion}
          rows={variant === "card" ? 2 : 1}
          isClosed={commentsClosed}
          onCollapse={variant === "timeline" && threads.length > 0 ? onCollapse : undefined}
        />
      )}
    </div>
  );
}

interface EventCommentsBlockProps {
  ref: Ref<EventCommentsHandle>;
  eventId: string;
  /** False for an event whose discussion is not kept. */
  commentsPersisted: boolean;
  /** "timeline" under a card of the feed, "card" on the event's own screen. */
  variant: "timeline" | "card";
  onCommentsOpenChange?(isOpen: boolean): void;
  /** Told after every load how many comments there are. */
  onCommentsSeen?(count: number): void;
}

/** The discussion of an event, closed at first in the feed and open on the event's own screen. */
export function EventCommentsBlock(props: EventCommentsBlockProps) {
  const { ref, eventId, commentsPersisted, variant, onCommentsOpenChange, onCommentsSeen } = props;
  const text = getTimelineUiMessages(useLocale().locale);
  const [isOpen, setIsOpen] = useState(variant === "card");
  const [isWarm, setIsWarm] = useState(false);
  const candidates = useCandidateLists(eventId, isOpen);
  const isNeeded = commentsPersisted && (isOpen || isWarm);
  const discussion = useDiscussion(eventId, isNeeded, candidates);
  const { value, error, loading, reload } = discussion.loaded;

  function warmComments() {
    setIsWarm(true);
    if (isWarm && error !== undefined && !loading) void reload();
  }
  function toggleComments() {
    warmComments();
    setIsOpen(!isOpen);
  }
  useImperativeHandle(ref, () => ({ toggleComments, warmComments }));

  useLayoutEffect(() => onCommentsOpenChange?.(isOpen), [isOpen, onCommentsOpenChange]);
  const tellSeen = useEffectEvent((count: number) => onCommentsSeen?.(count));
  useEffect(() => {
    if (value) tellSeen(value.threads.reduce((sum, { replies }) => sum + 1 + replies.length, 0));
  }, [value]);

  // Every open discussion closes, so the key goes on to the next.
  useKeyLayer(({ key }) => {
    if (key === "Escape") setIsOpen(false);
    return false;
  }, isOpen);

  return (
    <MentionCandidatesContext value={candidates}>
      <ExpandRegion isOpen={isOpen}>
        {commentsPersisted ? (
          <OpenPanel
            discussion={discussion}
            variant={variant}
            onCollapse={() => setIsOpen(false)}
          />
        ) : (
          <p className="pt-2.5 text-muted-foreground text-xs">{text.demoDataNoSave}</p>
        )}
      </ExpandRegion>
    </MentionCandidatesContext>
  );
}
