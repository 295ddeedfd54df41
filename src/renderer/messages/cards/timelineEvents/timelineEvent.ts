import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import {
  confirmTimelineEvent,
  retractAgentMemory,
  type TimelineEventProposal,
} from "@/renderer/client/chats/confirmations";
import { readStoredJson, writeStored } from "@/renderer/kit/storage";
import { asRecord, type PlainRecord, trimmedText } from "@/renderer/messages/plainValues";
import { type CardReply, callForCard, isSuccess, reasonOf } from "../cardCalls";
import type { CardPayloads } from "../cardPayloads";
import { type CardState, cardState } from "../cardState";

/** How a card has ended. It is kept on this computer, since the service does not tell it. */
interface Outcome {
  mode: "done" | "dismissed" | "retracted";
  eventId?: string;
  url?: string;
}

interface EventState {
  /** Where the outcome is kept; null without a chat, in which nothing can be created. */
  place: string | null;
  sessionId: string | null;
  /** Under this key the service creates one event, whoever asks for it. */
  key: string;
  proposal: TimelineEventProposal;
  mode: "pending" | "creating" | "retracting" | Outcome["mode"];
  eventId?: string;
  url?: string;
  /** Why the last try has failed. */
  error?: string;
}

export type TimelineEvent = CardState<EventState>;

/**
 * The same for the same card, whichever message brings it and on whichever computer it is drawn:
 * made of the chat and the id that the agent has given to the event, else of all that it says.
 */
function keyOf(sessionId: string | null, payload: PlainRecord) {
  const said = Object.entries(payload).sort(([one], [other]) => (one < other ? -1 : 1));
  const identity = [sessionId, trimmedText(payload.proposalId) || said];
  return bytesToHex(sha256(utf8ToBytes(JSON.stringify(identity))));
}

const isText = (value: unknown) => typeof value === "string";

function proposalOf(payload: CardPayloads["timeline-event-proposal"]): TimelineEventProposal {
  const { title, body, sourceAttachmentIds: ids } = payload;
  return {
    title,
    summary: trimmedText(payload.summary) || undefined,
    body: isText(body) ? (body as string) : undefined,
    projectSlug: trimmedText(payload.projectSlug) || undefined,
    sourceAttachmentIds: Array.isArray(ids) && ids.every(isText) ? ids : undefined,
  };
}

function readOutcome(place: string) {
  return readStoredJson(place, (value): Outcome | undefined => {
    const { mode, eventId, url } = asRecord(value) ?? {};
    if (mode !== "done" && mode !== "dismissed" && mode !== "retracted") return undefined;
    return { mode, eventId: trimmedText(eventId), url: trimmedText(url) };
  });
}

/** The event that a card proposes, or that an agent records without asking. */
export function timelineEvent(
  kind: "Proposal" | "Recorded",
  sessionId: string | null,
  payload: CardPayloads["timeline-event-proposal"],
): TimelineEvent {
  const key = keyOf(sessionId, payload);
  const place = sessionId && `zavik.timelineEvent${kind}.v1:${sessionId}:${key}`;
  return cardState<EventState>(place ?? `${kind} ${key}`, () => ({
    place,
    sessionId,
    key,
    proposal: proposalOf(payload),
    mode: "pending",
    ...(place && readOutcome(place)),
  }));
}

function settle(event: TimelineEvent, outcome: Outcome) {
  const { place } = event.get();
  if (place) writeStored(place, JSON.stringify(outcome));
  event.change(outcome);
}

const failure = (reply: CardReply) => reasonOf(reply) || `HTTP ${reply.status}`;

/** Puts the event on the timeline, where the whole organisation sees it. */
export async function create(event: TimelineEvent) {
  const { mode, sessionId, proposal, key } = event.get();
  // A recorded event is created by whichever of its cards is drawn first.
  if (mode !== "pending" || !sessionId) return;
  event.change({ mode: "creating", error: undefined });
  const reply = await callForCard((base, auth) =>
    confirmTimelineEvent(base, sessionId, proposal, { ...auth, idempotencyKey: key }),
  );
  if (!isSuccess(reply)) return event.change({ mode: "pending", error: failure(reply) });
  const created = asRecord(reply.body.event);
  settle(event, {
    mode: "done",
    eventId: trimmedText(created?.id),
    url: trimmedText(created?.path),
  });
}

export function dismiss(event: TimelineEvent) {
  settle(event, { mode: "dismissed" });
}

/** Takes a created event back. */
export async function retract(event: TimelineEvent) {
  const { sessionId, eventId = "", url } = event.get();
  event.change({ mode: "retracting", error: undefined });
  const memory = { eventId, sessionId: sessionId ?? undefined };
  const reply = await callForCard((base, auth) => retractAgentMemory(base, memory, auth));
  // An event that is gone has been taken back elsewhere, or by a try whose answer was lost.
  if (isSuccess(reply) || reply.status === 404) settle(event, { mode: "retracted", eventId, url });
  else event.change({ mode: "done", error: failure(reply) });
}
