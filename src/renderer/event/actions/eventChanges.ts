import { zavikConfig } from "@/renderer/client/config";
import { deleteEvent, getEventById, updateEventContent } from "@/renderer/client/events/events";
import { DesktopHttpError } from "@/renderer/client/http";
import { callService } from "@/renderer/client/session/calls";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { normalizeDocumentBodyForEditor } from "@/renderer/editor/documentBody";
import { inOrder } from "@/renderer/kit/queue";

const { apiBaseUrl, webBaseUrl } = zavikConfig;

/** How an edit is kept: silently, or as a step of progress with a note. */
export interface Revision {
  editSummary: string;
  kind: "SILENT" | "PROGRESS";
}

type Content = Partial<Record<"title" | "summary" | "body", string>>;

const readEvent = async (id: string, ordered?: AbortSignal) =>
  (await callService((credentials) => getEventById(apiBaseUrl, id, credentials), ordered)).event;

type Event = Awaited<ReturnType<typeof readEvent>>;

/** The texts that the service has sent of an event, the body as editors take it. */
function contentOf({ title, summary, body }: Event): Content {
  return {
    title,
    ...(summary !== undefined && { summary }),
    ...(body !== undefined && { body: normalizeDocumentBodyForEditor(body) }),
  };
}

/** A change whose answer is lost may have been made: then it has worked, and is not made twice. */
async function makeChange(
  id: string,
  send: () => Promise<unknown>,
  /** Gets null for an event that is gone. */
  isMade: (now: Event | null) => boolean,
) {
  try {
    await send();
  } catch (error) {
    if (error instanceof DesktopHttpError) throw error;
    const isKnownAsMade = await readEvent(id).then(
      isMade,
      (error) => error instanceof DesktopHttpError && error.status === 404 && isMade(null),
    );
    if (!isKnownAsMade) throw error;
  }
}

/**
 * Saves what `change` makes of the event's texts as they are now, so that what others have written
 * since it was loaded stays. Answers what has been saved.
 */
export function saveContent(id: string, change: (now: Content) => Content, revision: Revision) {
  const ordered = memberSignal();
  return inOrder(`event:${id}`, async () => {
    const content = change(contentOf(await readEvent(id, ordered)));
    const names = Object.keys(content) as (keyof Content)[];
    const body = { ...content, ...revision };
    await makeChange(
      id,
      () => callService((by) => updateEventContent(webBaseUrl, id, body, by), ordered),
      (now) => now !== null && names.every((name) => now[name] === content[name]),
    );
    return content;
  });
}

export function removeEvent(id: string) {
  return makeChange(
    id,
    () => callService((credentials) => deleteEvent(webBaseUrl, id, credentials)),
    (now) => now === null,
  );
}
