import { useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import { getEventDetailCopy } from "@/renderer/i18n/event";
import { useLocale } from "@/renderer/i18n/locale";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import { Textarea } from "@/renderer/kit/Textarea";

type Decision = "APPROVE" | "REQUEST_CHANGES" | "REJECT";

/** Records a decision on an event's approval, and says why when it is not taken. */
export type DecideApproval = (
  decision: Decision,
  comment?: string,
) => Promise<{ ok: boolean; error?: string }>;

/** Where somebody decides on an event, with a word to it if they like. */
export function EventApprovalForm({ decide }: { decide: DecideApproval }) {
  const text = getEventDetailCopy(useLocale().locale);
  const [comment, setComment] = useState("");
  const { busy, error, run } = useAction();

  function submit(decision: Decision) {
    void run(async () => {
      const result = await decide(decision, comment.trim() || undefined);
      if (!result.ok) throw new Error(result.error || text.approvalSubmitError);
      setComment("");
    });
  }

  return (
    <div className="grid gap-2">
      <Textarea
        rows={3}
        className="resize-y"
        placeholder={text.commentOptional}
        aria-label={text.commentOptional}
        value={comment}
        onChange={(event) => setComment(event.target.value)}
      />
      <div className="flex flex-wrap gap-2">
        <Button size="sm" disabled={busy} onClick={() => submit("APPROVE")}>
          {busy ? text.submitting : text.approve}
        </Button>
        <Button
          size="sm"
          variant="secondary"
          disabled={busy}
          onClick={() => submit("REQUEST_CHANGES")}
        >
          {text.requestChanges}
        </Button>
        <Button size="sm" variant="destructive" disabled={busy} onClick={() => submit("REJECT")}>
          {text.reject}
        </Button>
      </div>
      <ActionError error={error} />
    </div>
  );
}
