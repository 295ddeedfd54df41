import type { FeedComment } from "@/renderer/client/events/eventComments";
import { cn } from "@/renderer/kit/classes";
import { EventCommentRow } from "./EventCommentRow";
import type { Discussion } from "./useDiscussion";

const RAIL = "absolute top-4 bottom-0 left-4 w-px bg-border-strong/80 dark:bg-border-strong/60";
const CURVE =
  "absolute -top-1.5 left-4 h-5.5 w-6 rounded-bl-lg border-border-strong/80 border-b border-l dark:border-border-strong/60";

interface CommentThreadProps {
  root: FeedComment;
  discussion: Discussion;
  variant: "timeline" | "card";
}

/** A comment with its replies, which hang on a line from its author. */
export function CommentThread({ root, discussion, variant }: CommentThreadProps) {
  const { replies } = root;
  const row = { discussion, variant };
  return (
    <div className="grid grid-cols-1 gap-1.5">
      <div className="relative">
        {replies.length > 0 && <span aria-hidden className={RAIL} />}
        <EventCommentRow comment={root} {...row} />
      </div>
      {replies.map((reply, index) => (
        <div key={reply.id} className="relative pl-10">
          <span aria-hidden className={CURVE} />
          {index < replies.length - 1 && <span aria-hidden className={cn(RAIL, "top-0")} />}
          <EventCommentRow comment={reply} isReply {...row} />
        </div>
      ))}
    </div>
  );
}
