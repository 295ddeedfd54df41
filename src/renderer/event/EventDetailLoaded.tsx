import { lazy, Suspense, useMemo, useRef } from "react";
import type { EventDetail } from "@/renderer/client/events/eventDetails";
import { stripAgentMetaAppendix } from "@/renderer/client/events/eventPreview";
import type { useLoaded } from "@/renderer/client/loading";
import {
  EventCommentsBlock,
  type EventCommentsHandle,
} from "@/renderer/discussion/EventCommentsBlock";
import {
  normalizeDocumentBodyForEditor,
  stripDocumentBodyLeadHeading,
} from "@/renderer/editor/documentBody";
import { placeEditorToolbar } from "@/renderer/editor/toolbarPlace";
import { getDocDetailCopy } from "@/renderer/i18n/document";
import { getEventDetailCopy } from "@/renderer/i18n/event";
import { useLocale } from "@/renderer/i18n/locale";
import { Input } from "@/renderer/kit/Input";
import { Textarea } from "@/renderer/kit/Textarea";
import { MarkdownRenderer } from "@/renderer/markdown/MarkdownRenderer";
import { useInteractiveMarkdownChecklist } from "@/renderer/markdown/taskLists/checklist";
import { EventDetailDesktopActions } from "./actions/EventDetailDesktopActions";
import { type EventEditing, useEventEditing } from "./actions/useEventEditing";
import { useEventExports } from "./actions/useEventExports";
import { EventDetailContextSidebar } from "./context/EventDetailContextSidebar";
import { EventDetailMetaStrip } from "./context/EventDetailMetaStrip";
import { type DesktopEventDetail, mapRuntimeEventDetailToDesktop } from "./desktopEvent";
import { EventApprovalPanel } from "./EventApprovalPanel";
import { SteadyText } from "./SteadyText";

const DocumentRichEditor = lazy(async () => ({
  default: (await import("@/renderer/editor/DocumentRichEditor")).DocumentRichEditor,
}));

interface EventDetailLoadedProps {
  record: EventDetail;
  loaded: ReturnType<typeof useLoaded<EventDetail>>;
}

/** An event with everything around it, to be read or edited. */
export function EventDetailLoaded({ record, loaded }: EventDetailLoadedProps) {
  const event = useMemo(() => mapRuntimeEventDetailToDesktop(record), [record]);
  const editing = useEventEditing(record, loaded);
  const discussion = useRef<EventCommentsHandle>(null);
  const exports = useEventExports(event, discussion);
  const hasApproval = event.type !== null && event.type.approvalMode !== "NONE";

  return (
    <div className="flex flex-col gap-5">
      <header
        ref={placeEditorToolbar}
        className="@container sticky -top-3 z-10 -mt-6 grid grid-cols-1 gap-1 border-b bg-background pt-6 pb-1"
      >
        <Title event={event} editing={editing} />
        <EventDetailDesktopActions
          event={event}
          editing={editing}
          exports={exports}
          onOpenRelations={() => discussion.current?.openRelations()}
        />
      </header>
      {!editing.isEditing && event.summary.trim() && (
        <p className="wrap-anywhere max-w-2xl text-muted-foreground text-sm/6">{event.summary}</p>
      )}
      <EventDetailMetaStrip event={event} />
      <div className="flex gap-x-10 gap-y-6 max-lg:flex-col">
        <div className="grid min-w-0 flex-1 grid-cols-1 content-start gap-6">
          <SteadyText isEditing={editing.isEditing}>
            {editing.isEditing ? (
              <EditedText event={event} editing={editing} />
            ) : (
              <ReadText event={event} editing={editing} />
            )}
          </SteadyText>
          {hasApproval && <EventApprovalPanel event={event} />}
        </div>
        <EventDetailContextSidebar event={event} />
      </div>
      <EventCommentsBlock
        ref={discussion}
        eventId={event.id}
        commentsPersisted={event.commentsPersisted}
        version={`${event.lastActivityAt} ${event.commentsCount}`}
        variant="screen"
      />
    </div>
  );
}

interface TextProps {
  event: DesktopEventDetail;
  editing: EventEditing;
}

function Title({ event, editing }: TextProps) {
  if (!editing.isEditing) {
    return (
      <h1 title={event.title} className="wrap-anywhere line-clamp-2 text-page tracking-[-0.01em]">
        {event.title}
      </h1>
    );
  }
  return (
    <Input
      id="event-detail-title"
      autoFocus
      required
      minLength={1}
      aria-label={event.title}
      // The words stay where they have been read.
      className="-mx-3 -mt-1 h-9.5 w-[calc(100%+1.5rem)] px-2.75 font-heading font-semibold text-page tracking-[-0.01em] sm:h-9.5"
      value={editing.fields.title}
      onChange={({ target }) => editing.change({ title: target.value })}
    />
  );
}

/** Pictures that agents have made are called after their prompt, which nobody wants to read. */
const normalizePublishedImageMarkdown = (body: string) =>
  body.replace(/!\[[^\]]*\](\(\/api\/images\/[^\s)]+\/file\))/g, "![生成图片]$1");

function ReadText({ event, editing }: TextProps) {
  const body = normalizeDocumentBodyForEditor(event.body);
  const checklist = useInteractiveMarkdownChecklist(body, editing.saveTask);
  const shown = stripAgentMetaAppendix(
    normalizePublishedImageMarkdown(stripDocumentBodyLeadHeading(body, event.title)),
  );
  return shown && <MarkdownRenderer content={shown} interactiveTaskLists={checklist} />;
}

function EditedText({ event, editing }: TextProps) {
  const { locale } = useLocale();
  const { summary, body } = editing.fields;
  const placeholder = getDocDetailCopy(locale).editorPlaceholder;
  return (
    <div className="grid grid-cols-1 gap-4">
      <Textarea
        id="event-detail-summary"
        rows={3}
        required
        minLength={1}
        aria-label={getEventDetailCopy(locale).markdownExport.summary}
        className="resize-y"
        value={summary}
        onChange={({ target }) => editing.change({ summary: target.value })}
      />
      <Suspense
        fallback={<div className="min-h-80 animate-breathe rounded-xl border bg-muted/40" />}
      >
        <DocumentRichEditor
          value={body}
          placeholder={placeholder}
          eventId={event.id}
          onChange={(markdown) => editing.change({ body: markdown })}
          onUploadingChange={editing.setUploading}
        />
      </Suspense>
    </div>
  );
}
