import {
  confirmTimelineEvent,
  retractAgentMemory,
  type TimelineEventProposal,
} from "@/renderer/client/chats/confirmations";
import { getEventById } from "@/renderer/client/events/events";
import { DesktopHttpError } from "@/renderer/client/http";
import { askUntilAnswered } from "@/renderer/client/patience";
import { recordOrNull, type ServiceRecord, trimmedText } from "@/renderer/client/serviceRecords";
import { fingerprintOf } from "@/renderer/kit/fingerprint";
import { type CardReply, callForCard, isSuccess, reasonOf } from "../cardCalls";
import type { CardPayloads } from "../cardPayloads";
import { type CardState, cardState } from "../cardState";
import { type Decision, UNKNOWN_OUTCOME } from "../decisions";

/** How a card has ended, which the service does not tell. */
interface Outcome {
  mode: "done" | "dismissed" | "retracted";
  eventId?: string;
  url?: string;
}

interface EventState {
  /** Without a chat there is none, and nothing can be created. */
  sessionId: string | null;
  /** Under this key the service creates one event, whoever asks for it. */
  key: string;
  /** "unknown": it may have been created. */
  mode: "pending" | "creating" | "unknown" | "retracting" | Outcome["mode"];
  /** What was put on the timeline, or may have been. */
  created?: TimelineEventProposal;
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
function keyOf(sessionId: string | null, payload: ServiceRecord) {
  const said = Object.entries(payload).sort(([one], [other]) => (one < other ? -1 : 1));
  const identity = [sessionId, trimmedText(payload.proposalId) || said];
  return fingerprintOf(JSON.stringify(identity));
}

const isText = (value: unknown) => typeof value === "string";

export function proposalOf(
  payload: CardPayloads["timeline-event-proposal"],
): TimelineEventProposal {
  const { title, body, sourceAttachmentIds: ids } = payload;
  return {
    title,
    summary: trimmedText(payload.summary) || undefined,
    body: isText(body) ? (body as string) : undefined,
    projectSlug: trimmedText(payload.projectSlug) || undefined,
    sourceAttachmentIds: Array.isArray(ids) && ids.every(isText) ? ids : undefined,
  };
}

/** The event that a card proposes, or that an agent records without asking. */
export function timelineEvent(
  kind: "Proposal" | "Recorded",
  sessionId: string | null,
  payload: ServiceRecord,
): TimelineEvent {
  const key = keyOf(sessionId, payload);
  const request = `timeline event ${kind} ${sessionId} ${key}`;
  return cardState<EventState, Decision<TimelineEventProposal, Outcome>>(request, (decision) => {
    const state: EventState = { sessionId, key, mode: "pending" };
    if (!decision) return state;
    const { content, outcome } = decision;
    if (outcome) return { ...state, created: content, ...outcome };
    return { ...state, created: content, mode: "unknown", error: UNKNOWN_OUTCOME };
  });
}

/** Keeps for good how it has ended, but not the text, which may be long and stands in the event. */
function settle(event: TimelineEvent, proposal: TimelineEventProposal, outcome: Outcome) {
  const created = { ...proposal, body: undefined };
  event.decision.keep({ content: created, idempotencyKey: event.get().key, outcome });
  event.change({ ...outcome, created, error: undefined });
}

const failure = (reply: CardReply) => reasonOf(reply) || `HTTP ${reply.status}`;

/** Whether an event was taken back, also from another computer. */
async function isGone(eventId: string) {
  try {
    await getEventById(eventId);
    return false;
  } catch (error) {
    if (error instanceof DesktopHttpError && error.status === 404) return true;
    throw error;
  }
}

/**
 * Puts the event on the timeline, where the whole organisation sees it. Where that may have been done
 * already, it is asked for again as it was then.
 */
export async function create(event: TimelineEvent, proposal: TimelineEventProposal) {
  const { mode, sessionId, key, created } = event.get();
  // A recorded event is created by whichever of its cards is drawn first.
  if (!sessionId || (mode !== "pending" && mode !== "unknown")) return;
  const content = (mode === "unknown" && created) || proposal;
  event.change({ mode: "creating", created: content, error: undefined });
  const reply = await event.decision.send({ content, idempotencyKey: key }, () =>
    confirmTimelineEvent(sessionId, content, key),
  );
  if (reply.isLost) return event.change({ mode: "unknown", error: UNKNOWN_OUTCOME });
  if (!isSuccess(reply)) return event.change({ mode: "pending", error: failure(reply) });

  const known = recordOrNull(reply.body.event);
  const eventId = trimmedText(known?.id);
  const url = trimmedText(known?.path);
  const isRetracted = eventId !== "" && (await isGone(eventId).catch(() => false));
  settle(event, content, { mode: isRetracted ? "retracted" : "done", eventId, url });
}

export function dismiss(event: TimelineEvent, proposal: TimelineEventProposal) {
  settle(event, proposal, { mode: "dismissed" });
}

/** Takes a created event back. */
export async function retract(event: TimelineEvent) {
  const { sessionId, eventId, url, created } = event.get();
  if (!created || !eventId) return;
  event.change({ mode: "retracting", error: undefined });
  const memory = { eventId, sessionId: sessionId ?? undefined };
  const reply = await callForCard(() => retractAgentMemory(memory));
  // An event that is gone has been taken back elsewhere, or by a try whose answer was lost.
  const isRetracted =
    isSuccess(reply) ||
    reply.status === 404 ||
    (await askUntilAnswered(() => isGone(eventId)).catch(() => false));
  if (isRetracted) settle(event, created, { mode: "retracted", eventId, url });
  else event.change({ mode: "done", error: reply.isLost ? UNKNOWN_OUTCOME : failure(reply) });
}
