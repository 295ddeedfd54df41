import { dequal } from "dequal";
import { Ellipsis, Pencil, Trash2 } from "lucide-react";
import { memo, type ReactNode, useContext, useEffect, useLayoutEffect, useRef } from "react";
import type { FeedComment } from "@/renderer/client/events/eventComments";
import { buildChatPath } from "@/renderer/client/links/inAppPaths";
import { WebLink } from "@/renderer/client/links/WebLink";
import { AgentAiBadge } from "@/renderer/client/pictures/AgentAiBadge";
import { useMember } from "@/renderer/client/session/memberScope";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "@/renderer/kit/DropdownMenu";
import { IconButton } from "@/renderer/kit/IconButton";
import { Spinner } from "@/renderer/kit/Status";
import { say } from "@/renderer/kit/spoken";
import { CommentMarkdown } from "../body/CommentMarkdown";
import { splitAgentContinueChat } from "../body/continueChat";
import { getDiscussionMessages } from "../discussionMessages";
import { ClampedText } from "./ClampedText";
import { CommentEditor } from "./CommentEditor";
import { commentFeedPublisher, TimelinePublisherAvatar } from "./TimelinePublisherAvatar";
import { DiscussionContext } from "./useDiscussion";
import { beginChange, changeKey, changeWriting, useIsWriting, useWriting } from "./writings";

const Dot = () => <span aria-hidden>·</span>;

/** What an agent is doing about a comment that has asked it. */
function PendingAnswer({ stage }: { stage: string }) {
  const text = getDiscussionMessages(useLocale().locale);
  const stages: Record<string, string> = {
    reading: text.agentReading,
    calling_tool: text.agentCallingTool,
    generating: text.agentGenerating,
  };
  // Whoever listens waits for the answer, and not for each step towards it.
  useEffect(() => say(text.agentWorking), [text]);
  return (
    <p
      role="status"
      aria-live="off"
      className="mt-1.5 flex h-7 w-fit items-center gap-2 rounded-lg border border-border-strong border-dashed px-2.5 text-muted-foreground text-xs"
    >
      <Spinner />
      {stages[stage] ?? text.agentWorking}
    </p>
  );
}

interface CommentMenuProps {
  eventId: string;
  id: string;
  body: string;
}

function CommentMenu({ eventId, id, body }: CommentMenuProps) {
  const text = getTimelineUiMessages(useLocale().locale);
  const discussion = useContext(DiscussionContext);
  function edit() {
    beginChange(changeKey(eventId, id), body);
    // It may have been changed elsewhere since.
    discussion?.loaded.renew();
  }
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <IconButton
            size="icon-xs"
            label={text.commentActionsAria}
            className="-my-0.5 ml-auto in-data-saving:pointer-events-none opacity-0 focus-visible:opacity-100 group-focus-within/comment:opacity-100 group-hover/comment:opacity-100 aria-expanded:opacity-100"
          />
        }
      >
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onClick={edit}>
          <Pencil />
          {text.commentEdit}
        </DropdownMenuItem>
        <DropdownMenuItem variant="destructive" onClick={() => void discussion?.remove(id)}>
          <Trash2 />
          {text.commentDelete}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

interface EventCommentRowProps {
  eventId: string;
  comment: FeedComment;
  age: string;
  isReply?: boolean;
  /** The discussion takes comments. */
  isOpen: boolean;
  /** What the agent is doing that the comment has asked; null when it has asked none. */
  pendingStage: string | null;
  /** Everybody may change comments on the event's own screen; the service decides. */
  variant: "feed" | "screen";
}

/** In a long discussion a new comment draws itself and no other. */
export const EventCommentRow = memo(function EventCommentRow(props: EventCommentRowProps) {
  const { eventId, comment, age, isReply = false, isOpen, pendingStage, variant } = props;
  const { id, createdAt, editedAt, authorLabel, isAgentComment, userId, reaction } = comment;
  const { locale } = useLocale();
  const text = getTimelineUiMessages(locale);
  const member = useMember();
  const isEditing = useIsWriting(changeKey(eventId, id));
  const isAnswered = useWriting(eventId, ({ replyTo }) => replyTo === id);
  const row = useRef<HTMLElement>(null);
  const isOwn = userId !== null && userId === member?.personId;
  const mayEdit = isOpen && !reaction && (isOwn || variant === "screen");
  const { body, sessionId } = splitAgentContinueChat(comment.body);

  // The editor's buttons are gone with it.
  const wasEditing = useRef(isEditing);
  useLayoutEffect(() => {
    if (wasEditing.current && !isEditing && document.activeElement === document.body) {
      row.current?.querySelector<HTMLElement>("[aria-haspopup]")?.focus();
    }
    wasEditing.current = isEditing;
  }, [isEditing]);

  const facts: ReactNode[] = [
    <time key="time" dateTime={createdAt} title={createdAt}>
      {age}
    </time>,
    variant === "screen" && text.commentTimeKind,
    editedAt && text.commentEdited,
    member && !isReply && !reaction && isOpen && !isEditing && (
      <button
        key="reply"
        type="button"
        className="in-data-saving:pointer-events-none rounded-sm in-data-saving:opacity-50 hover:text-foreground"
        onClick={() => changeWriting(eventId, { replyTo: isAnswered ? null : id })}
      >
        {text.replyToHint}
      </button>
    ),
    sessionId && (
      <WebLink key="chat" href={buildChatPath(sessionId)} className="text-link hover:underline">
        {text.commentContinueChat}
      </WebLink>
    ),
  ].filter(Boolean);

  const markdown = (
    <CommentMarkdown
      body={body}
      mentions={comment.mentions}
      density={variant === "feed" ? "compact" : "default"}
    />
  );
  return (
    <article ref={row} id={`comment-${id}`} className="group/comment flex gap-2">
      <TimelinePublisherAvatar publisher={commentFeedPublisher(comment)} />
      <div className="min-w-0 flex-1">
        <div className="flex min-h-5 items-center gap-1.5">
          <div className="flex min-w-0 flex-wrap items-center gap-x-1.5 text-muted-foreground text-xs/5">
            <b title={authorLabel} className="max-w-60 truncate text-foreground text-ui">
              {authorLabel}
            </b>
            {isAgentComment && <AgentAiBadge />}
            {facts.map((fact, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: they have no state and keep their order
              <span key={index} className="flex items-center gap-1.5">
                <Dot />
                {fact}
              </span>
            ))}
            {isAnswered && isOpen && (
              <span className="text-link">
                → {text.replyToHint}: {authorLabel}
              </span>
            )}
          </div>
          {mayEdit && !isEditing && <CommentMenu eventId={eventId} id={id} body={comment.body} />}
        </div>
        {isEditing && <CommentEditor eventId={eventId} commentId={id} />}
        {!isEditing && (variant === "feed" ? <ClampedText>{markdown}</ClampedText> : markdown)}
        {pendingStage !== null && <PendingAnswer stage={pendingStage} />}
      </div>
    </article>
  );
}, dequal);
