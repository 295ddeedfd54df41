import { type FormEvent, useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import { getEditEventContentCopy } from "@/renderer/i18n/eventEditing";
import { useLocale } from "@/renderer/i18n/locale";
import { Button } from "@/renderer/kit/Button";
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/renderer/kit/Dialog";
import { Field } from "@/renderer/kit/Field";
import { Input } from "@/renderer/kit/Input";
import { RadioChoice, RadioChoices } from "@/renderer/kit/RadioChoices";
import type { Revision } from "./eventChanges";

interface EventContentSaveDialogProps {
  open: boolean;
  saving: boolean;
  error: unknown;
  onOpenChange(open: boolean): void;
  onConfirm(revision: Revision): void;
}

/** Asks what a change is before it is saved. While it is being saved, the dialog stays. */
export function EventContentSaveDialog(props: EventContentSaveDialogProps) {
  const { open, saving, onOpenChange } = props;
  return (
    <Dialog open={open} onOpenChange={(next) => (next || !saving) && onOpenChange(next)}>
      <DialogContent>
        <EventContentSaveDialogForm {...props} />
      </DialogContent>
    </Dialog>
  );
}

/** Begins anew with every opening. */
function EventContentSaveDialogForm({ saving, error, onConfirm }: EventContentSaveDialogProps) {
  const text = getEditEventContentCopy(useLocale().locale);
  const [kind, setKind] = useState<Revision["kind"]>("SILENT");
  const [note, setNote] = useState("");
  const editSummary = note.trim();
  const isComplete = kind === "SILENT" || editSummary !== "";

  function submit(event: FormEvent) {
    event.preventDefault();
    if (isComplete && !saving) onConfirm({ editSummary, kind });
  }

  return (
    <form onSubmit={submit}>
      <DialogHeader>
        <DialogTitle>{text.saveRevisionTitle}</DialogTitle>
        <DialogDescription>{text.saveRevisionDescription}</DialogDescription>
      </DialogHeader>
      <RadioChoices value={kind} onValueChange={setKind} aria-label={text.saveRevisionTitle}>
        <RadioChoice value="SILENT">{text.labels.kindSilent}</RadioChoice>
        <RadioChoice value="PROGRESS">{text.labels.kindProgress}</RadioChoice>
      </RadioChoices>
      {kind === "PROGRESS" ? (
        <Field label={text.labels.editSummaryProgress} required>
          <Input
            autoFocus
            required
            maxLength={280}
            placeholder="..."
            value={note}
            onChange={(event) => setNote(event.target.value)}
          />
        </Field>
      ) : (
        <p className="text-muted-foreground">{text.labels.kindSilentHint}</p>
      )}
      <ActionError error={error} />
      <DialogFooter>
        <Button type="submit" size="sm" busy={saving} disabled={!isComplete}>
          {text.save}
        </Button>
      </DialogFooter>
    </form>
  );
}
