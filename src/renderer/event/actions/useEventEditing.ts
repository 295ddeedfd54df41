import { useMemo, useState } from "react";
import { zavikConfig } from "@/renderer/client/config";
import { useDraft } from "@/renderer/client/draft";
import type { EventDetail } from "@/renderer/client/events/eventDetails";
import { getEventById, updateEventContent } from "@/renderer/client/events/events";
import { DesktopHttpError } from "@/renderer/client/http";
import type { useLoaded } from "@/renderer/client/loading";
import { callService } from "@/renderer/client/session/calls";
import { normalizeDocumentBodyForEditor } from "@/renderer/editor/documentBody";
import { useAction } from "@/renderer/kit/action";
import { mayLeave } from "@/renderer/kit/leaving";
import { toDesktopEvent } from "../desktopEvent";

/** How an edit is kept: silently, or as a step of progress with a note. */
export interface Revision {
  editSummary: string;
  kind: "SILENT" | "PROGRESS";
}

type Content = Partial<Record<"title" | "summary" | "body", string>>;

/** A save whose answer is lost may have worked, and must not be repeated then. */
async function saveContent(id: string, content: Content, revision: Revision) {
  const { apiBaseUrl, webBaseUrl } = zavikConfig;
  try {
    await callService((credentials) =>
      updateEventContent(webBaseUrl, id, { ...content, ...revision }, credentials),
    );
  } catch (error) {
    if (error instanceof DesktopHttpError) throw error;
    const now = await callService((credentials) => getEventById(apiBaseUrl, id, credentials)).catch(
      () => null,
    );
    const names = Object.keys(content) as (keyof Content)[];
    if (!now || names.some((name) => now.event[name] !== content[name])) throw error;
  }
}

type LoadedEvent = Pick<ReturnType<typeof useLoaded<EventDetail>>, "put" | "change" | "reload">;

/** Reading an event and editing it: title, summary and body are saved together. */
export function useEventEditing(event: EventDetail, loaded: LoadedEvent) {
  const { id } = event;
  const saved = useMemo(() => {
    const { title, summary, body } = toDesktopEvent(event);
    return { title, summary, body: normalizeDocumentBodyForEditor(body) };
  }, [event]);
  const draft = useDraft(`event:${id}`, saved);
  // An edit that the end of a session has interrupted goes on.
  const [isEditing, setEditing] = useState(draft.isChanged);
  const [hasEdited, setEdited] = useState(isEditing);
  const saving = useAction();

  /** What has been stored is the event from now on, whatever a reload that runs already brings. */
  async function store(copy: typeof saved, revision: Revision) {
    const { title, summary, body } = copy;
    const isOwn = (name: "summary" | "body") =>
      event[name] !== undefined || copy[name] !== saved[name];
    const change = {
      title,
      ...(isOwn("summary") && { summary }),
      ...(isOwn("body") && { body }),
    };
    await saveContent(id, change, revision);
    loaded.put((now) => ({ ...now, ...change }));
    void loaded.reload();
    return undefined;
  }

  return {
    isEditing,
    /** An edit has begun since the event was opened. */
    hasEdited,
    isChanged: draft.isChanged,
    fields: draft.value,
    change: draft.change,
    start() {
      setEditing(true);
      setEdited(true);
    },
    async cancel() {
      if (!(await mayLeave())) return;
      draft.reset();
      setEditing(false);
    },
    /** Drops what has been typed, without a question. */
    discard: draft.reset,
    saving,
    /** Answers whether it has worked. */
    async save(revision: Revision) {
      const isSaved = await saving.run(() => draft.save((copy) => store(copy, revision)));
      if (isSaved) setEditing(false);
      return isSaved;
    },
    /** Stores the body with a task ticked, which shows at once. */
    saveTask: (body: string, editSummary: string) =>
      loaded.change(
        (now) => ({ ...now, body }),
        () => saveContent(id, { body }, { editSummary, kind: "SILENT" }),
      ),
  };
}

export type EventEditing = ReturnType<typeof useEventEditing>;
