import { AlertDialog } from "@base-ui/react/alert-dialog";
import { type FormEvent, useRef, useState } from "react";
import { Button } from "./Button";
import {
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "./Dialog";
import { Input } from "./Input";
import { openQuestions, type Question } from "./questions";
import { useJustShown } from "./settled";

interface Labels {
  confirmLabel: string;
  cancelLabel: string;
}

/** Draws what `ask`, `confirm` and `alert` put to the user; stands once, at the root. */
export function QuestionDialog(labels: Labels) {
  const question = openQuestions.use((waiting) => waiting[0]);
  return question && <OpenQuestion key={question.id} question={question} {...labels} />;
}

function OpenQuestion({ question, confirmLabel, cancelLabel }: Labels & { question: Question }) {
  const { message, text, cancellable, destructive } = question;
  const [headline, ...explanation] = message.split("\n");
  const [open, setOpen] = useState(true);
  const justShown = useJustShown(question.id);
  const field = useRef<HTMLInputElement>(null);
  const yes = useRef<HTMLButtonElement>(null);
  const no = useRef<HTMLButtonElement>(null);

  function answer(given: string | null) {
    question.answer(given);
    setOpen(false);
  }

  function submit(event: FormEvent) {
    event.preventDefault();
    answer(field.current?.value ?? "");
  }

  function firstFocus() {
    field.current?.select();
    // A stray Enter must not destroy anything.
    return field.current ?? (destructive ? no.current : yes.current);
  }

  return (
    <AlertDialog.Root
      open={open}
      onOpenChange={(next) => {
        if (!next) answer(null);
      }}
      onOpenChangeComplete={(stillOpen) => {
        if (!stillOpen)
          openQuestions.set((waiting) => waiting.filter(({ id }) => id !== question.id));
      }}
    >
      <DialogContent
        showCloseButton={false}
        initialFocus={firstFocus}
        data-settling={justShown || undefined}
      >
        <form onSubmit={submit}>
          <DialogHeader>
            <DialogTitle className="text-pretty leading-6">{headline}</DialogTitle>
            {explanation.length > 0 && (
              <DialogDescription className="whitespace-pre-line">
                {explanation.join("\n")}
              </DialogDescription>
            )}
          </DialogHeader>
          {text !== undefined && <Input ref={field} defaultValue={text} aria-label={headline} />}
          <DialogFooter>
            {cancellable && (
              <Button ref={no} variant="outline" size="sm" onClick={() => answer(null)}>
                {cancelLabel}
              </Button>
            )}
            <Button
              ref={yes}
              type="submit"
              size="sm"
              variant={destructive ? "destructive" : "default"}
            >
              {confirmLabel}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </AlertDialog.Root>
  );
}
