import {
  decideOutboundApproval,
  fetchOutboundApprovalStatus,
  type OutboundDecision,
} from "@/renderer/client/chats/confirmations";
import { trimmedText } from "@/renderer/client/serviceRecords";
import { type CardReply, callForCard, isSuccess, reasonOf } from "./cardCalls";
import { type CardState, cardState } from "./cardState";
import { answerKeys, type Decision, UNKNOWN_OUTCOME } from "./decisions";

interface Decided {
  action: OutboundDecision["action"];
  /** What goes out, and what the agent had written in its place. */
  text: string;
  preview: string;
}

/** "undelivered": approved, but the message has not reached anybody. */
type Sent = Decision<Decided, "done" | "undelivered">;

interface MessageState {
  eventId: string;
  mode:
    | "pending"
    | "approving"
    | "rejecting"
    /** The decision may have been carried out. */
    | "unknown"
    | "approved"
    | "rejected"
    | "expired"
    | "not_found"
    | "forbidden";
  /** What was decided here last; nothing when somebody has decided elsewhere. */
  decided?: Decided;
  error: string | null;
  keys: ReturnType<typeof answerKeys>;
}

export type OutboundMessage = CardState<MessageState>;

const UNDELIVERED = "审批已通过，但发送失败，可重试发送";

const requestOf = (eventId: string) => `outbound ${eventId}`;

/** How a message stands before the service has been asked. */
function standingOf(eventId: string, sent: Sent | undefined) {
  if (!eventId) return { mode: "not_found", error: null } as const;
  if (!sent) return { mode: "pending", error: null } as const;
  if (sent.outcome === "undelivered") return { mode: "pending", error: UNDELIVERED } as const;
  if (sent.outcome === "done") return { mode: "approved", error: null } as const;
  return { mode: "unknown", error: UNKNOWN_OUTCOME } as const;
}

/** What has become of a message, the same for all its cards. */
export function outboundMessage(eventId: string): OutboundMessage {
  return cardState<MessageState, Sent>(requestOf(eventId), (sent) => ({
    eventId,
    ...standingOf(eventId, sent),
    decided: sent?.content,
    keys: answerKeys(sent),
  }));
}

/** What is to go out in place of the agent's text, as far as it was decided on before. */
export const textInPlaceOf = (preview: string, { decided }: Pick<MessageState, "decided">) =>
  decided?.preview === preview ? decided.text : preview;

export const fetchStatus = (eventId: string) =>
  callForCard(() => fetchOutboundApprovalStatus(eventId));

const settledModes: Record<string, MessageState["mode"]> = {
  APPROVED: "approved",
  REJECTED: "rejected",
};

const statusIn = (reply: CardReply) =>
  isSuccess(reply) ? trimmedText(reply.body.status).toUpperCase() : "";

/** Takes over what the service says of a message that still waits here. */
export function applyStatus(message: OutboundMessage, reply: CardReply) {
  const { mode, error } = message.get();
  const status = statusIn(reply);
  if (reply.status === 404) return message.change({ mode: "not_found" });
  if (reply.status === 403) return message.change({ mode: "forbidden" });
  if (!status) return;

  const sent = message.decision.get() as Sent | undefined;
  if (status === "APPROVED" && sent?.content.action === "approve") {
    // It says nothing of the delivery, which only the answer to the approval tells.
    if (sent.outcome === "undelivered") message.change({ error: error ?? UNDELIVERED });
    return;
  }
  message.decision.forget();
  if (status !== "PENDING") {
    message.change({ mode: settledModes[status] ?? "expired", decided: undefined });
  } else if (mode === "unknown") {
    message.change({ mode: "pending", error: null });
  }
}

/** Sends the message with this text, or refuses it. What is unknown is tried again as it was. */
export async function decide(message: OutboundMessage, answer: Decided) {
  const { eventId, keys, mode, ...before } = message.get();
  const decided = (mode === "unknown" && before.decided) || answer;
  const { action, text } = decided;
  const isApproval = action === "approve";
  const idempotencyKey = keys[action];
  message.change({ mode: isApproval ? "approving" : "rejecting", decided, error: null });

  // What was decided on elsewhere since goes out no second time, nor does anybody take it back.
  const status = await fetchStatus(eventId);
  const isOpen = ["", "PENDING"].includes(statusIn(status));
  if (!isOpen && !message.decision.get()) return applyStatus(message, status);

  const decision = { content: decided, idempotencyKey };
  const editedText = isApproval ? text : undefined;
  const reply = await message.decision.send(decision, () =>
    decideOutboundApproval(eventId, { action, editedText, idempotencyKey }),
  );
  const { ok, delivered, deliveryError } = reply.body;
  if (reply.isLost) {
    message.change({ mode: "unknown", error: UNKNOWN_OUTCOME });
    applyStatus(message, await fetchStatus(eventId));
    if (message.get().mode === "pending") message.change({ error: failureOf(reply) });
  } else if (!isSuccess(reply) || ok !== true) {
    message.change({ mode: "pending", error: failureOf(reply) });
  } else if (isApproval && delivered === false) {
    message.decision.keep({ ...decision, outcome: "undelivered" });
    message.change({ mode: "pending", error: trimmedText(deliveryError) || UNDELIVERED });
  } else {
    if (isApproval) message.decision.keep({ ...decision, outcome: "done" });
    message.change({ mode: isApproval ? "approved" : "rejected" });
  }
}

const failureOf = (reply: CardReply) => reasonOf(reply) || "操作失败，可重试";
