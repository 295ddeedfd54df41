import type { EventDetail } from "@/renderer/client/events/eventDetails";
import { getEventById, updateEventContent } from "@/renderer/client/events/events";
import { carryOut } from "@/renderer/client/orders";
import { readNow } from "@/renderer/client/patience";
import { inMemberOrder } from "@/renderer/client/session/memberScope";
import { normalizeDocumentBodyForEditor } from "@/renderer/editor/documentBody";

/** How an edit is kept: silently, or as a step of progress with a note. */
export interface Revision {
  editSummary: string;
  kind: "SILENT" | "PROGRESS";
}

type Content = Partial<Record<"title" | "summary" | "body", string>>;

/** The texts that the service has sent of an event, the body as editors take it. */
const contentOf = ({ title, summary, body }: EventDetail): Content => ({
  title,
  summary,
  body: body && normalizeDocumentBodyForEditor(body),
});

/**
 * Saves what `change` makes of the event's texts as they are now, so that what others have written
 * since it was loaded stays. Answers what has been saved.
 */
export function saveContent(id: string, change: (now: Content) => Content, revision: Revision) {
  const read = async () => contentOf((await getEventById(id)).event);
  return inMemberOrder(`event:${id}`, async () => {
    const content = change(await readNow(read));
    const names = Object.keys(content) as (keyof Content)[];
    return carryOut(
      async () => {
        await updateEventContent(id, { ...content, ...revision });
        return content;
      },
      async () => {
        const stored = await read();
        if (names.some((name) => stored[name] !== content[name])) throw new Error("Not stored yet");
        return content;
      },
    );
  });
}
