import { zavikConfig } from "@/renderer/client/config";
import { deleteEvent, getEventById, updateEventContent } from "@/renderer/client/events/events";
import { DesktopHttpError } from "@/renderer/client/http";
import { callService } from "@/renderer/client/session/calls";

const { apiBaseUrl, webBaseUrl } = zavikConfig;

/** How an edit is kept: silently, or as a step of progress with a note. */
export interface Revision {
  editSummary: string;
  kind: "SILENT" | "PROGRESS";
}

type Content = Partial<Record<"title" | "summary" | "body", string>>;

/** The event as the service has it now; null when there is none any more. */
async function readEvent(id: string) {
  try {
    return (await callService((credentials) => getEventById(apiBaseUrl, id, credentials))).event;
  } catch (error) {
    if (error instanceof DesktopHttpError && error.status === 404) return null;
    throw error;
  }
}

type Event = Awaited<ReturnType<typeof readEvent>>;

/** A change whose answer is lost may have been made: then it has worked, and is not made twice. */
async function makeChange(
  id: string,
  send: () => Promise<unknown>,
  isMade: (now: Event) => boolean,
) {
  try {
    await send();
  } catch (error) {
    if (error instanceof DesktopHttpError) throw error;
    const isKnownAsMade = await readEvent(id).then(isMade, () => false);
    if (!isKnownAsMade) throw error;
  }
}

export function saveContent(id: string, content: Content, revision: Revision) {
  const names = Object.keys(content) as (keyof Content)[];
  const change = { ...content, ...revision };
  return makeChange(
    id,
    () => callService((credentials) => updateEventContent(webBaseUrl, id, change, credentials)),
    (now) => now !== null && names.every((name) => now[name] === content[name]),
  );
}

export function removeEvent(id: string) {
  return makeChange(
    id,
    () => callService((credentials) => deleteEvent(webBaseUrl, id, credentials)),
    (now) => now === null,
  );
}
