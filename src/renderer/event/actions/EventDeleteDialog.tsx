import { useState } from "react";
import { Navigate } from "react-router";
import { refusalReason } from "@/renderer/client/errors";
import { deleteEvent } from "@/renderer/client/events/events";
import { DesktopHttpError } from "@/renderer/client/http";
import { getErrorMessages } from "@/renderer/i18n/errors";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/renderer/kit/Dialog";
import { toast } from "@/renderer/kit/toast";

interface EventDeleteDialogProps {
  eventId: string;
  open: boolean;
  onOpenChange(open: boolean): void;
  /** What has been typed is gone with the event. */
  onDeleted(): void;
}

export function EventDeleteDialog(props: EventDeleteDialogProps) {
  const { eventId, open, onOpenChange, onDeleted } = props;
  const { locale } = useLocale();
  const text = getTimelineUiMessages(locale);
  const [isGone, setGone] = useState(false);
  const deletion = useAction();

  function failureText(error: unknown) {
    if (!(error instanceof DesktopHttpError)) return text.deleteFailedRetry;
    return text.deleteFailedWithReason(
      refusalReason(error) || getErrorMessages(locale).unknownError,
    );
  }

  async function confirmDelete() {
    const isDeleted = await deletion.run(async () => {
      try {
        await deleteEvent(eventId);
      } catch (error) {
        toast.error(failureText(error));
        throw error;
      }
    });
    onOpenChange(false);
    if (!isDeleted) return;
    onDeleted();
    setGone(true);
  }

  // Whoever has left this screen meanwhile stays where they are.
  if (isGone) return <Navigate to="/feed" />;

  return (
    <Dialog open={open} onOpenChange={(next) => (next || !deletion.busy) && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{text.deleteEventDialogTitle}</DialogTitle>
          <DialogDescription>{text.deleteEventDialogBody}</DialogDescription>
        </DialogHeader>
        <DialogFooter>
          <DialogClose render={<Button variant="outline" size="sm" disabled={deletion.busy} />}>
            {text.cancel}
          </DialogClose>
          <Button variant="destructive" size="sm" busy={deletion.busy} onClick={confirmDelete}>
            {text.confirmDelete}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
