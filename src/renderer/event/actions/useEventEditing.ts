import { useMemo, useState } from "react";
import { zavikConfig } from "@/renderer/client/config";
import { useDraft } from "@/renderer/client/draft";
import type { EventDetail } from "@/renderer/client/events/eventDetails";
import { updateEventContent } from "@/renderer/client/events/events";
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
    await callService((credentials) =>
      updateEventContent(zavikConfig.webBaseUrl, id, { ...change, ...revision }, credentials),
    );
    loaded.put((now) => ({ ...now, ...change }));
    void loaded.reload();
    return undefined;
  }

  return {
    isEditing,
    isChanged: draft.isChanged,
    fields: draft.value,
    change: draft.change,
    start: () => setEditing(true),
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
        () =>
          callService((credentials) =>
            updateEventContent(
              zavikConfig.webBaseUrl,
              id,
              { body, editSummary, kind: "SILENT" },
              credentials,
            ),
          ),
      ),
  };
}

export type EventEditing = ReturnType<typeof useEventEditing>;
