import {
  decideOutboundApproval,
  fetchOutboundApprovalStatus,
  type OutboundDecision,
} from "@/renderer/client/chats/confirmations";
import { readStoredJson, writeStored } from "@/renderer/kit/storage";
import { asRecord, trimmedText } from "@/renderer/messages/plainValues";
import {
  type CardReply,
  callForCard,
  generateIdempotencyKey,
  isSuccess,
  reasonOf,
} from "./cardCalls";
import { type CardState, cardState } from "./cardState";

interface MessageState {
  eventId: string;
  /** What the agent has written. */
  preview: string;
  /** What will go out, or has gone out. */
  text: string;
  mode:
    | "pending"
    | "approving"
    | "rejecting"
    | "approved"
    | "rejected"
    | "expired"
    | "not_found"
    | "forbidden";
  error: string | null;
  keys: Record<OutboundDecision["action"], string>;
}

export type OutboundMessage = CardState<MessageState>;

/**
 * What the user has approved on this computer, of which the service tells only that it was
 * approved. The key stands with it as long as the message is not known to be delivered.
 */
interface ApprovedText {
  text: string;
  idempotencyKey?: string;
}

const placeOf = (eventId: string) => `zavik.outboundMessage.v1:${eventId}`;

function readApproved(eventId: string) {
  return readStoredJson(placeOf(eventId), (value): ApprovedText | undefined => {
    const { text, idempotencyKey } = asRecord(value) ?? {};
    if (typeof text !== "string") return undefined;
    return { text, idempotencyKey: trimmedText(idempotencyKey) || undefined };
  });
}

function writeApproved(eventId: string, approved?: ApprovedText) {
  writeStored(placeOf(eventId), approved ? JSON.stringify(approved) : null);
}

export function outboundMessage(eventId: string, preview: string): OutboundMessage {
  return cardState<MessageState>(`outbound ${eventId}`, () => {
    const approved = readApproved(eventId);
    return {
      eventId,
      preview,
      text: approved?.text ?? preview,
      mode: eventId ? "pending" : "not_found",
      error: null,
      keys: {
        approve: approved?.idempotencyKey ?? generateIdempotencyKey(),
        reject: generateIdempotencyKey(),
      },
    };
  });
}

export const fetchStatus = (eventId: string) =>
  callForCard((base, auth) => fetchOutboundApprovalStatus(base, eventId, auth));

/** Takes over what the service says of a message that still waits here. */
export function applyStatus(message: OutboundMessage, { status, body }: CardReply) {
  const { eventId, preview, error } = message.get();
  const decision = trimmedText(body.status).toUpperCase();
  if (status === 404) return message.change({ mode: "not_found" });
  if (status === 403) return message.change({ mode: "forbidden" });
  if (!decision) return;

  const approved = readApproved(eventId);
  if (decision !== "APPROVED") {
    writeApproved(eventId);
    if (decision === "REJECTED") message.change({ mode: "rejected" });
    else if (decision !== "PENDING") message.change({ mode: "expired" });
  } else if (approved?.idempotencyKey) {
    message.change({ error: error ?? "审批已通过，但发送失败，可重试发送" });
  } else {
    message.change({ mode: "approved", text: approved?.text ?? preview });
  }
}

/** Sends the message as it stands in the card, or refuses it. */
export async function decide(message: OutboundMessage, action: OutboundDecision["action"]) {
  const { eventId, preview, text, keys } = message.get();
  const isApproval = action === "approve";
  const editedText = isApproval ? text : undefined;
  const idempotencyKey = keys[action];
  message.change({ mode: isApproval ? "approving" : "rejecting", error: null });

  const before = readApproved(eventId);
  // Written first: without an answer, the message may be approved and yet not delivered.
  if (isApproval) writeApproved(eventId, { text, idempotencyKey });
  const reply = await callForCard((base, auth) =>
    decideOutboundApproval(base, eventId, { action, editedText, idempotencyKey }, auth),
  );
  const { ok, delivered, deliveryError } = reply.body;
  const isRefused = reply.status >= 400 && reply.status < 500;
  if (isRefused) writeApproved(eventId, before);

  if (!isSuccess(reply) || ok !== true) {
    message.change({ mode: "pending", error: reasonOf(reply) || "操作失败，可重试" });
  } else if (isApproval && delivered === false) {
    const error = trimmedText(deliveryError) || "审批已通过，但发送失败，可重试发送";
    message.change({ mode: "pending", error });
  } else {
    writeApproved(eventId, isApproval && text !== preview ? { text } : undefined);
    message.change({ mode: isApproval ? "approved" : "rejected" });
  }
}
