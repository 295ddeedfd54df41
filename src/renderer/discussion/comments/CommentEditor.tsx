import { useContext, useEffect, useRef } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { Button } from "@/renderer/kit/Button";
import { CommentForm } from "./CommentForm";
import { DiscussionContext } from "./useDiscussion";
import { changeKey, endWriting, isBlank, useWriting } from "./writings";

interface CommentEditorProps {
  eventId: string;
  commentId: string;
}

/** Stands in place of the text of a comment that is being changed. */
export function CommentEditor({ eventId, commentId }: CommentEditorProps) {
  const discussion = useContext(DiscussionContext);
  const text = getTimelineUiMessages(useLocale().locale);
  const key = changeKey(eventId, commentId);
  const canSave = useWriting(key, (all) => !isBlank(all) && all.uploads.length === 0);
  const field = useRef<{ focus(): void }>(null);

  useEffect(() => {
    // After the menu by which it was opened has given the focus back.
    const frame = requestAnimationFrame(() => field.current?.focus());
    return () => cancelAnimationFrame(frame);
  }, []);

  if (!discussion) return null;
  const { saving, saveChange } = discussion;
  return (
    <div className="mt-1">
      <CommentForm
        ref={field}
        discussion={discussion}
        writingKey={key}
        rows={2}
        offersAgents={false}
      >
        <Button variant="ghost" size="xs" disabled={saving} onClick={() => endWriting(key)}>
          {text.cancel}
        </Button>
        <Button
          size="xs"
          disabled={saving || !canSave}
          focusableWhenDisabled
          onClick={() => void saveChange(commentId)}
        >
          {text.commentSaveEdit}
        </Button>
      </CommentForm>
    </div>
  );
}
