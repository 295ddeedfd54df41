import { useEffect, useEffectEvent } from "react";
import { inMemberScope } from "@/renderer/client/session/memberScope";
import { createStore, type Store } from "@/renderer/kit/store";
import { type Decision, ownDecision } from "./decisions";

export interface CardState<State> extends Store<State> {
  change(fields: Partial<State>): void;
  decision: ReturnType<typeof ownDecision>;
}

const states = inMemberScope(() => new Map<string, CardState<unknown>>());

/**
 * What the interface knows of one request of an agent, and what the user has chosen in its card.
 * All cards of the request share it, in whichever panes and messages they stand, and it waits for
 * those that are drawn anew.
 */
export function cardState<State, Sent = Decision<unknown>>(
  id: string,
  begin: (sent: Sent | undefined) => State,
) {
  const known = states().get(id) as CardState<State> | undefined;
  if (known) return known;
  const decision = ownDecision(id);
  const store = createStore(begin(decision.get() as Sent | undefined));
  const change = (fields: Partial<State>) => store.set((state) => ({ ...state, ...fields }));
  const state = { ...store, change, decision };
  states().set(id, state as CardState<unknown>);
  return state;
}

/**
 * Asks each time a card begins to wait for the user, and whenever they come back to it, whether its request
 * has been settled elsewhere. An answer that the user has overtaken counts no more.
 */
export function useApprovalStatusSync<Status>(
  id: string,
  isPending: boolean,
  fetchStatus: (id: string) => Promise<Status>,
  onStatus: (status: Status) => void,
) {
  const ask = useEffectEvent(async (signal: AbortSignal) => {
    const status = await fetchStatus(id);
    if (!signal.aborted) onStatus(status);
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another request is asked for anew
  useEffect(() => {
    if (!isPending) return;
    const question = new AbortController();
    const askNow = () => void ask(question.signal);
    askNow();
    window.addEventListener("focus", askNow, { signal: question.signal });
    return () => question.abort();
  }, [id, isPending]);
}
