import type { ReactElement } from "react";
import { getRevisionHistoryCopy } from "@/renderer/i18n/eventEditing";
import { useLocale } from "@/renderer/i18n/locale";
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from "@/renderer/kit/Dialog";

/** The service gives revisions to the web application alone. */
export function EventRevisionHistoryDialog({ trigger }: { trigger: ReactElement }) {
  const text = getRevisionHistoryCopy(useLocale().locale);
  return (
    <Dialog>
      <DialogTrigger render={trigger} />
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{text.title}</DialogTitle>
          <DialogDescription>{text.subtitle}</DialogDescription>
        </DialogHeader>
        <p className="py-6 text-center text-muted-foreground">{text.empty}</p>
      </DialogContent>
    </Dialog>
  );
}
