import { useEffect, useRef } from "react";
import { useMember } from "@/renderer/client/session/memberScope";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { Button } from "@/renderer/kit/Button";
import { CollapseButton } from "./CollapseButton";
import { CommentForm } from "./CommentForm";
import type { Discussion } from "./useDiscussion";
import { changeWriting, isBlank, useWriting } from "./writings";

interface CommentComposerProps {
  discussion: Discussion;
  rows: number;
  /** A closed discussion takes no more comments, but leaves an unsent one to its writer. */
  isClosed: boolean;
  onCollapse?(): void;
}

/** Where a new comment or a reply is written. */
export function CommentComposer(props: CommentComposerProps) {
  const { discussion, rows, isClosed, onCollapse } = props;
  const { eventId, loaded, saving, isLookingForSent, send } = discussion;
  const text = getTimelineUiMessages(useLocale().locale);
  const isSignedIn = useMember() !== null;
  const replyTo = useWriting(eventId, (writing) => writing.replyTo);
  const isReady = useWriting(eventId, (all) => !isBlank(all) && all.uploads.length === 0);
  const field = useRef<{ focus(): void }>(null);
  const answered = loaded.value?.threads.find(({ id }) => id === replyTo);
  const hint = replyTo ? `${text.replyToHint}…` : text.writeComment;
  const maySend = isSignedIn && !isClosed && isReady;

  const earlierReplyTo = useRef(replyTo);
  useEffect(() => {
    if (replyTo && replyTo !== earlierReplyTo.current) field.current?.focus();
    earlierReplyTo.current = replyTo;
  }, [replyTo]);

  return (
    <div className="grid grid-cols-1 gap-1">
      {replyTo && (
        <div className="flex items-center gap-1 text-muted-foreground text-xs">
          <span className="min-w-0 truncate">
            {text.replyToHint}: <b className="text-foreground">{answered?.authorLabel ?? "..."}</b>
          </span>
          <Button
            variant="link"
            size="timeline-sm"
            className="ml-auto text-xs"
            onClick={() => {
              changeWriting(eventId, { replyTo: null });
              field.current?.focus();
            }}
          >
            {text.cancel}
          </Button>
        </div>
      )}
      <CommentForm
        ref={field}
        discussion={discussion}
        writingKey={eventId}
        placeholder={isSignedIn ? hint : text.needLogin}
        rows={rows}
        disabled={!isSignedIn}
        offersAgents
      >
        {onCollapse && <CollapseButton onCollapse={onCollapse} />}
        <Button
          variant={maySend ? "default" : "secondary"}
          size="xs"
          disabled={!maySend || saving || isLookingForSent}
          focusableWhenDisabled
          onClick={() => {
            field.current?.focus();
            void send();
          }}
        >
          {saving ? "…" : text.send}
        </Button>
      </CommentForm>
    </div>
  );
}
