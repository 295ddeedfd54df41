import {
  ArrowUpRight,
  Copy,
  Download,
  Ellipsis,
  FileDown,
  FileText,
  History,
  Link2,
  Pencil,
  Plug,
  Save,
  Trash2,
  X,
} from "lucide-react";
import { useState } from "react";
import { openOnWebSite } from "@/renderer/client/links/webSite";
import { useCommonMessages } from "@/renderer/i18n/common";
import { getDocDetailCopy } from "@/renderer/i18n/document";
import { getEventDetailCopy } from "@/renderer/i18n/event";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { Button } from "@/renderer/kit/Button";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "@/renderer/kit/DropdownMenu";
import type { DesktopEventDetail } from "../desktopEvent";
import { EventContentSaveDialog } from "./EventContentSaveDialog";
import { EventDeleteDialog } from "./EventDeleteDialog";
import type { EventEditing } from "./useEventEditing";
import type { EventExports } from "./useEventExports";

const quiet = { variant: "ghost", size: "sm", className: "px-2.5" } as const;

interface EventDetailDesktopActionsProps {
  event: DesktopEventDetail;
  editing: EventEditing;
  exports: EventExports;
  onOpenRelations(): void;
}

/** What can be done with an event, each with its word. */
export function EventDetailDesktopActions(props: EventDetailDesktopActionsProps) {
  const { event, editing, exports, onOpenRelations } = props;
  const { locale } = useLocale();
  const text = getTimelineUiMessages(locale);
  return (
    <div className="-ml-2.5 flex flex-wrap gap-0.5">
      {editing.isEditing ? <EditButtons editing={editing} /> : <StartButton editing={editing} />}
      {event.commentsPersisted && (
        <Button {...quiet} onClick={onOpenRelations}>
          <Plug />
          {text.links}
        </Button>
      )}
      {event.revisionCount > 0 && (
        <Button
          {...quiet}
          title={getEventDetailCopy(locale).revisionsOnWebSite}
          onClick={() => openOnWebSite(`/events/${event.slug}`)}
        >
          <History />
          {text.revisionHistoryLinkShort}
          <ArrowUpRight aria-hidden />
        </Button>
      )}
      <DownloadFormatMenu exports={exports} />
      <EventDetailMoreMenu event={event} exports={exports} editing={editing} />
    </div>
  );
}

function StartButton({ editing }: { editing: EventEditing }) {
  const text = getDocDetailCopy(useLocale().locale);
  return (
    // The focus goes back to where the edit has begun.
    <Button
      {...quiet}
      autoFocus={editing.hasEdited}
      busy={editing.isOpening}
      onClick={editing.start}
    >
      <Pencil />
      {text.editBody}
    </Button>
  );
}

function EditButtons({ editing }: { editing: EventEditing }) {
  const text = getDocDetailCopy(useLocale().locale);
  const [isAsking, setAsking] = useState(false);
  const { isChanged, isUploading, saving, save, cancel } = editing;
  return (
    <>
      <Button
        {...quiet}
        variant="default"
        className="mr-1 ml-2.5"
        busy={saving.busy || isUploading}
        disabled={!isChanged}
        onClick={() => {
          saving.reset();
          setAsking(true);
        }}
      >
        <Save />
        {text.saveBody}
      </Button>
      <Button {...quiet} disabled={saving.busy} onClick={cancel}>
        <X />
        {text.cancelEdit}
      </Button>
      <EventContentSaveDialog
        open={isAsking}
        saving={saving.busy}
        error={saving.error}
        onOpenChange={setAsking}
        onConfirm={save}
      />
    </>
  );
}

function DownloadFormatMenu({ exports }: { exports: EventExports }) {
  const text = useCommonMessages();
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button {...quiet} busy={exports.isDownloading} />}>
        <Download />
        {text.download}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="min-w-40">
        <DropdownMenuItem onClick={exports.downloadMarkdown}>
          <FileText />
          {text.downloadFormatMarkdown}
        </DropdownMenuItem>
        <DropdownMenuItem onClick={exports.downloadPdf}>
          <FileDown />
          {text.downloadFormatPdf}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

type MoreMenuProps = Omit<EventDetailDesktopActionsProps, "onOpenRelations">;

function EventDetailMoreMenu({ event, exports, editing }: MoreMenuProps) {
  const text = getTimelineUiMessages(useLocale().locale);
  const [isDeleting, setDeleting] = useState(false);
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger render={<Button {...quiet} title={text.moreMenuAria} />}>
          <Ellipsis />
          <span className="@max-md:sr-only">{text.moreMenuAria}</span>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="min-w-40">
          <DropdownMenuItem onClick={exports.copyMarkdown}>
            <Copy />
            {text.copyEventMarkdown}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={exports.copyLink}>
            <Link2 />
            {text.copyEventLink}
          </DropdownMenuItem>
          {event.commentsPersisted && (
            <DropdownMenuItem variant="destructive" onClick={() => setDeleting(true)}>
              <Trash2 />
              {text.deleteThisEvent}
            </DropdownMenuItem>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      <EventDeleteDialog
        eventId={event.id}
        open={isDeleting}
        onOpenChange={setDeleting}
        onDeleted={editing.discard}
      />
    </>
  );
}
