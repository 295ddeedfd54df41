import type { FeedComment } from "@/renderer/client/events/eventComments";
import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { formatTimelineMobileStatusTime } from "@/renderer/kit/dates";
import { EventCommentRow } from "./EventCommentRow";
import type { Discussion } from "./useDiscussion";

const RAIL = "absolute top-4 bottom-0 left-4 w-px bg-border-strong/80 dark:bg-border-strong/60";
const CURVE =
  "absolute -top-1.5 left-4 h-5.5 w-6 rounded-bl-lg border-border-strong/80 border-b border-l dark:border-border-strong/60";

interface CommentThreadProps {
  root: FeedComment;
  discussion: Discussion;
  variant: "feed" | "screen";
}

/** A comment with its replies, which hang on a line from its author. */
export function CommentThread({ root, discussion, variant }: CommentThreadProps) {
  const { locale } = useLocale();
  const { eventId, loaded, awaited } = discussion;
  const rowOf = (comment: FeedComment) => ({
    eventId,
    comment,
    age: formatTimelineMobileStatusTime(comment.createdAt, loaded.value?.loadedAt, locale),
    isOpen: loaded.value?.commentsClosed !== true,
    pendingStage: awaited?.commentId === comment.id ? (awaited.stage ?? "") : null,
    variant,
  });
  const { replies } = root;
  return (
    <div className="grid grid-cols-1 gap-1.5">
      <div className="relative">
        {replies.length > 0 && <span aria-hidden className={RAIL} />}
        <EventCommentRow {...rowOf(root)} />
      </div>
      {replies.map((reply, index) => (
        <div key={reply.id} className="relative pl-10">
          <span aria-hidden className={CURVE} />
          {index < replies.length - 1 && <span aria-hidden className={cn(RAIL, "top-0")} />}
          <EventCommentRow {...rowOf(reply)} isReply />
        </div>
      ))}
    </div>
  );
}
