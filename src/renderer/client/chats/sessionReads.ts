import { dequal } from "dequal";
import { readNow, unlessRefused } from "../patience";
import { inMemberOrder, inMemberScope } from "../session/memberScope";
import { type ChatSessionDetail, getChatSession, listChatSessions, runIn } from "./chatSessions";

interface Read {
  session: ChatSessionDetail;
  isLong: boolean;
  tookMs: number;
}

const reads = inMemberScope(() => new Map<string, Read>());

/** What takes so long to come takes most of a slow line as well, and others need the line, too. */
export const pauseAfter = (tookMs: number) => Math.min(4 * tookMs, 60_000);

/** How long a session is left alone that only might have changed. */
export const pauseOf = (id: string | null) => pauseAfter(reads().get(id ?? "")?.tookMs ?? 0);

/** Whoever goes on with a chat, here or elsewhere, brings it to the top of the list. */
const LATEST = { limit: 10 };

/** A shorter session comes as soon as that list. */
const SHORT = 10_000;

/** An answer that is being written grows without a change of its session. */
async function isUnchanged(known: ChatSessionDetail) {
  if (runIn(known)) return false;
  // A service that cannot list its sessions may well tell of one.
  const latest = await unlessRefused(readNow(() => listChatSessions(LATEST)));
  return latest?.sessions.some((session) => dequal(session, known.session)) ?? false;
}

async function load(id: string) {
  const known = reads();
  const begun = performance.now();
  const session = await getChatSession(id);
  const isLong = JSON.stringify(session.messages).length > SHORT;
  known.set(id, { session, isLong, tookMs: performance.now() - begun });
  return session;
}

async function loadChanged(id: string) {
  const known = reads().get(id);
  return known?.isLong && (await isUnchanged(known.session)) ? known.session : load(id);
}

/**
 * A session as it is by now. A long one takes a slow line for itself as long as it comes, so it comes
 * once for all who ask, and again only when it has changed.
 */
export function readSession(id: string) {
  const isShort = reads().get(id)?.isLong === false;
  return isShort ? load(id) : inMemberOrder(`read:${id}`, () => loadChanged(id));
}
