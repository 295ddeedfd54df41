import { useMemo, useState } from "react";
import { useDraft } from "@/renderer/client/draft";
import type { EventDetail } from "@/renderer/client/events/eventDetails";
import type { useLoaded } from "@/renderer/client/loading";
import { reloadInTime } from "@/renderer/client/patience";
import { normalizeDocumentBodyForEditor } from "@/renderer/editor/documentBody";
import { useAction } from "@/renderer/kit/action";
import { mayLeave, useLeaveGuard } from "@/renderer/kit/leaving";
import type { TickTask } from "@/renderer/markdown/taskLists/checklist";
import { mapRuntimeEventDetailToDesktop } from "../desktopEvent";
import { type Revision, saveContent } from "./eventChanges";

type LoadedEvent = Pick<ReturnType<typeof useLoaded<EventDetail>>, "put" | "change" | "reload">;

/** Reading an event and editing it: title, summary and body are saved together. */
export function useEventEditing(event: EventDetail, loaded: LoadedEvent) {
  const { id } = event;
  const saved = useMemo(() => {
    const { title, summary, body } = mapRuntimeEventDetailToDesktop(event);
    return { title, summary, body: normalizeDocumentBodyForEditor(body) };
  }, [event]);
  const draft = useDraft(`event:${id}`, saved);
  // An edit that the end of a session has interrupted goes on.
  const [isEditing, setEditing] = useState(draft.isChanged);
  const [hasEdited, setEdited] = useState(isEditing);
  const [isUploading, setUploading] = useState(false);
  useLeaveGuard(isUploading);
  const opening = useAction();
  const saving = useAction();

  /** What has been stored is the event from now on, whatever a reload that runs already brings. */
  async function store(change: Parameters<typeof saveContent>[1], revision: Revision) {
    const stored = await saveContent(id, change, revision);
    loaded.put((now) => ({ ...now, ...stored }));
    return stored;
  }

  return {
    isEditing,
    /** An edit has begun since the event was opened. */
    hasEdited,
    isChanged: draft.isChanged,
    /** A file is on its way into the body, which is not to be saved without it. */
    isUploading,
    setUploading,
    fields: draft.value,
    change: draft.change,
    start: () =>
      opening.run(async () => {
        await reloadInTime(loaded.reload);
        draft.reset();
        setEditing(true);
        setEdited(true);
      }),
    isOpening: opening.busy,
    async cancel() {
      if (!(await mayLeave())) return;
      draft.reset();
      setEditing(false);
    },
    /** Drops what has been typed or is on its way, without a question. */
    discard() {
      draft.reset();
      setUploading(false);
    },
    saving,
    /** Answers whether it has worked. */
    async save(revision: Revision) {
      const isSaved = await saving.run(() =>
        draft.save(async (mine, copy) => ({ ...copy, ...(await store(mine, revision)) })),
      );
      if (isSaved) {
        void loaded.reload();
        setEditing(false);
      }
      return isSaved;
    },
    /** Stores the body with a task ticked, which shows at once. */
    saveTask(tick: TickTask, editSummary: string) {
      const body = tick(saved.body);
      return loaded.change(
        (now) => ({ ...now, body }),
        () => store(({ body = "" }) => ({ body: tick(body) }), { editSummary, kind: "SILENT" }),
      );
    },
  };
}

export type EventEditing = ReturnType<typeof useEventEditing>;
