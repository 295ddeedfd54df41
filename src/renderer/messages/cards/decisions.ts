import { createOwnedStore } from "@/renderer/client/session/ownedStore";
import { asRecord, recordsIn } from "@/renderer/messages/plainValues";
import { type CardReply, callForCard } from "./cardCalls";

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

type Decisions = Readonly<Record<string, Decision<unknown, unknown>>>;

const decisions = createOwnedStore<Decisions>(() => ({}), {
  key: "zavik.desktop.cardDecisions",
  check(stored) {
    const isWhole = recordsIn(Object.values(asRecord(stored) ?? {})).every(
      ({ idempotencyKey }) => typeof idempotencyKey === "string",
    );
    return isWhole ? (stored as Decisions) : undefined;
  },
});

export const readDecision = <Content, Outcome>(request: string) =>
  decisions.get()[request] as Decision<Content, Outcome> | undefined;

export function keepDecision(request: string, decision: Decision<unknown, unknown>) {
  decisions.set((all) => ({ ...all, [request]: decision }));
}

/** The service has not carried it out, or says by itself what has become of the request. */
export function forgetDecision(request: string) {
  decisions.set(({ [request]: _gone, ...others }) => others);
}

/** Makes the call of a decision, which is kept for as long as its outcome is unknown. */
export async function carryOut(
  request: string,
  decision: Decision<unknown>,
  call: Parameters<typeof callForCard>[0],
): Promise<CardReply> {
  const before = readDecision(request);
  keepDecision(request, decision);
  const reply = await callForCard(call);
  if (reply.isLost) return reply;
  if (before?.outcome) keepDecision(request, before);
  else forgetDecision(request);
  return reply;
}

export const UNKNOWN_OUTCOME = "没有收到结果，可能已经完成。可以重试，不会重复执行。";
