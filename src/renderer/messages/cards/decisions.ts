import { isPassingStatus } from "@/renderer/client/connection";
import { recordOrNull, recordsOf } from "@/renderer/client/serviceRecords";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";
import { callForCard, generateIdempotencyKey } from "./cardCalls";

/**
 * A decision of the user that the service is to carry out. Without an outcome nobody knows whether it
 * has: its answer is still to come or was lost, or the page was loaded anew in between. Then only the
 * very same may be sent once more.
 */
export interface Decision<Content, Outcome = never> {
  content: Content;
  /** Stays the same for all tries, so that the service carries the decision out once. */
  idempotencyKey: string;
  outcome?: Outcome;
}

interface Answer {
  action: "approve" | "reject";
}

/** A key for each answer to a request. The one whose outcome is to come keeps its own. */
export function answerKeys(sent: Decision<Answer, unknown> | undefined) {
  const keys = { approve: generateIdempotencyKey(), reject: generateIdempotencyKey() };
  if (sent) keys[sent.content.action] = sent.idempotencyKey;
  return keys;
}

type Decisions = Readonly<Record<string, Decision<unknown, unknown>>>;

const decisions = createOwnedStore<Decisions>(() => ({}), {
  key: "zavik.desktop.cardDecisions",
  check(stored) {
    const isWhole = recordsOf(Object.values(recordOrNull(stored) ?? {})).every(
      ({ idempotencyKey }) => typeof idempotencyKey === "string",
    );
    return isWhole ? (stored as Decisions) : undefined;
  },
  formOfEach: (decision) => decision,
});

/**
 * What was decided on one request of an agent. It is kept for whoever works here now, also when the
 * service answers under somebody else or in another organisation.
 */
export function ownDecision(request: string) {
  const own = decisions.present();
  const get = () => own.get()[request];

  function keep(decision: Decision<unknown, unknown>) {
    own.set((all) => ({ ...all, [request]: decision }));
  }

  /** The service has not carried it out, or says by itself what has become of the request. */
  function forget() {
    own.set(({ [request]: _gone, ...others }) => others);
  }

  /** Makes the call of a decision, which is kept for as long as its outcome is unknown. */
  async function send(decision: Decision<unknown>, call: Parameters<typeof callForCard>[0]) {
    const before = get();
    keep(decision);
    const reply = await callForCard(call);
    // A sick service says nothing of the try before, which it may have carried out.
    const isOpen = before && !before.outcome && isPassingStatus(reply.status);
    if (reply.isLost || isOpen) return { ...reply, isLost: true };
    if (before?.outcome) keep(before);
    else forget();
    return reply;
  }

  return { get, keep, forget, send };
}

export const UNKNOWN_OUTCOME = "没有收到结果，可能已经完成。可以重试，不会重复执行。";
