import { dequal } from "dequal";
import { createLastUsed } from "@/renderer/kit/lastUsed";
import { inTime, readNow } from "../patience";
import { inMemberOrder, inMemberScope, memberSignal } from "../session/memberScope";
import {
  type ChatSessionDetail,
  type ChatSessionSummary,
  getChatSession,
  listChatSessions,
  runIn,
} from "./chatSessions";

interface Read {
  tookMs: number;
  /** Kept of a long session alone. */
  session?: ChatSessionDetail;
  /** What the list has told of it before it came: its next change tells otherwise. */
  listed: ChatSessionSummary;
}

const reads = inMemberScope(() => createLastUsed<Read>());

/** What takes so long to come takes most of a slow line as well, and others need the line, too. */
export const pauseAfter = (tookMs: number) => Math.min(4 * tookMs, 60_000);

/** How long a session is left alone that only might have changed. */
export const pauseOf = (id: string | null) => pauseAfter(reads().get(id ?? "")?.tookMs ?? 0);

/** A shorter session comes as soon as the latest of the list. */
const SHORT = 10_000;

/** Whoever goes on with a chat, here or elsewhere, brings it to the top of the list. */
async function findListed(id: string) {
  const isMeant = (session: ChatSessionSummary) => session.id === id;
  const latest = await listChatSessions({ limit: 10 });
  const found = latest.sessions.find(isMeant);
  if (found || !latest.nextCursor) return found;
  const earlier = await listChatSessions({ cursor: latest.nextCursor });
  return earlier.sessions.find(isMeant);
}

const LIST_MS = 5000;

/** The list is of no use once the session itself would have come. */
const askList = (id: string, { tookMs }: Read) =>
  inTime(
    readNow(() => findListed(id)).catch(() => undefined),
    Math.max(tookMs, LIST_MS),
  );

async function load(id: string, listed?: ChatSessionSummary) {
  const known = reads();
  const begun = performance.now();
  const session = await getChatSession(id);
  const isLong = JSON.stringify(session.messages).length > SHORT;
  known.set(id, {
    tookMs: performance.now() - begun,
    session: isLong ? session : undefined,
    listed: listed ?? session.session,
  });
  return session;
}

async function loadChanged(id: string) {
  const member = memberSignal();
  const known = reads().get(id);
  // An answer that is being written grows without a change of its session.
  if (!known?.session || runIn(known.session)) return load(id);
  const listed = await askList(id, known);
  member.throwIfAborted();
  const isUnchanged = listed?.updatedAt && dequal(listed, known.listed);
  return isUnchanged ? known.session : load(id, listed);
}

/**
 * A session as it is by now. A long one takes a slow line for itself as long as it comes, so it comes
 * once for all who ask, and again only when it has changed.
 */
export function readSession(id: string) {
  const known = reads().get(id);
  const isShort = known && !known.session;
  return isShort ? load(id) : inMemberOrder(`read:${id}`, () => loadChanged(id));
}
