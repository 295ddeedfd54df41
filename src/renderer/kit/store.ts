import { useSyncExternalStore } from "react";
import { createNotice } from "./notice";

export interface Store<State> {
  get(): State;
  set(next: State | ((previous: State) => State)): void;
  subscribe(listener: () => void): () => void;
  /**
   * The hook for components. A component draws again only when what its selector picks has
   * changed, so a selector returns parts of the state and builds nothing new.
   */
  use(): State;
  use<Selected>(select: (state: State) => Selected): Selected;
}

/** The `use` of whatever can be read and tells of its changes. */
export function createStoreHook<State>({
  get,
  subscribe,
}: Pick<Store<State>, "get" | "subscribe">): Store<State>["use"] {
  // biome-ignore lint/correctness/noComponentHookFactories: stores are made once, at module level
  function useStore<Selected>(select?: (state: State) => Selected) {
    return useSyncExternalStore(subscribe, () => (select ? select(get()) : get()));
  }
  return useStore as Store<State>["use"];
}

/** State that several parts of the interface share. Every change replaces the snapshot. */
export function createStore<State>(initial: State): Store<State> {
  let state = initial;
  const { subscribe, raise } = createNotice();

  function get() {
    return state;
  }

  function set(next: State | ((previous: State) => State)) {
    const replacement =
      typeof next === "function" ? (next as (previous: State) => State)(state) : next;
    if (Object.is(replacement, state)) return;
    state = replacement;
    raise();
  }

  return { get, set, subscribe, use: createStoreHook({ get, subscribe }) };
}
