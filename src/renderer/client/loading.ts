import { useEffect, useMemo, useRef } from "react";
import { createStore } from "@/renderer/kit/store";
import { memberSignal, subscribeMemberScope } from "./session/memberScope";

export interface Loaded<Value> {
  value: Value | undefined;
  error: unknown;
  loading: boolean;
}

/**
 * Gives each attempt a signal that ends when a newer attempt starts or the session's scope is
 * over. Work that arrives with an ended signal is dropped.
 */
export function latestOnly() {
  let attempt = new AbortController();
  return {
    start() {
      attempt.abort();
      attempt = new AbortController();
      return AbortSignal.any([attempt.signal, memberSignal()]);
    },
    stop: () => attempt.abort(),
  };
}

/** Holds what a load has brought. A later load leaves the old value in place until it arrives. */
export function createLoader<Value>() {
  const nothing: Loaded<Value> = { value: undefined, error: undefined, loading: false };
  const store = createStore(nothing);
  const attempts = latestOnly();

  async function load(request: (signal: AbortSignal) => Promise<Value>) {
    const signal = attempts.start();
    store.set(({ value }) => ({ value, error: undefined, loading: true }));
    try {
      const value = await request(signal);
      if (!signal.aborted) store.set({ value, error: undefined, loading: false });
    } catch (error) {
      if (!signal.aborted) store.set(({ value }) => ({ value, error, loading: false }));
    }
  }

  function clear() {
    attempts.stop();
    store.set(nothing);
  }

  return { ...store, load, clear };
}

/**
 * Loads what a screen shows: when it is first drawn, when `item` names something else, and anew
 * after an organisation switch. `setValue` is for changes that the screen has already made; it
 * gets the newest value, so that two changes side by side both stand.
 */
export function useLoaded<Value>(item: string, request: (signal: AbortSignal) => Promise<Value>) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another item has a loader of its own
  const loader = useMemo(() => createLoader<Value>(), [item]);
  const latestRequest = useRef(request);
  useEffect(() => {
    latestRequest.current = request;
  });

  useEffect(() => {
    const start = () => {
      loader.clear();
      void loader.load(latestRequest.current);
    };
    start();
    const unsubscribe = subscribeMemberScope(start);
    return () => {
      unsubscribe();
      loader.clear();
    };
  }, [loader]);

  const { value, error, loading } = loader.use();
  return {
    value,
    error,
    /** Also true before the first load has begun. */
    loading: loading || (value === undefined && error === undefined),
    reload: () => loader.load(latestRequest.current),
    setValue: (change: (value: Value | undefined) => Value) =>
      loader.set((state) => ({ ...state, value: change(state.value) })),
  };
}
