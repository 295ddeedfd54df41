import { useCallback, useContext, useEffect, useEffectEvent, useMemo, useRef } from "react";
import { InSight } from "@/renderer/kit/inSight";
import { createLastUsed } from "@/renderer/kit/lastUsed";
import { createLoader, isRefusal, type Loaded, type LoadRequest } from "./loader";
import { inMemberScope } from "./session/memberScope";

export interface Load<Value> extends Loaded<Value> {
  reload(): Promise<unknown>;
}

/** What can be loaded anew without having been asked for. */
interface Renewable {
  renew(): void;
}

/** What stood in each place when the user left it. */
const leftValues = inMemberScope(() => createLastUsed<unknown>());

/**
 * Loads what a screen shows when it is first drawn, as it is anew for each member. Another `item`
 * begins with nothing; without one there is nothing to load yet. Another `query` (a filter, a
 * search) keeps the old answer until the new one is there. Whoever comes back to a `place` finds at once
 * what they have seen there, until it has come anew.
 */
export function useLoaded<Value>(
  item: string | null,
  request: LoadRequest<Value>,
  query = "",
  place?: string,
) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another item has a loader of its own
  const loader = useMemo(() => {
    return createLoader(place ? (leftValues().get(place) as Value | undefined) : undefined);
  }, [item]);
  const latestRequest = useRef(request);
  useEffect(() => {
    latestRequest.current = request;
  });

  const ask = useCallback((signal: AbortSignal) => latestRequest.current(signal), []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: every query asks anew
  useEffect(() => {
    if (item !== null) void loader.load(ask, true);
  }, [item, loader, ask, query]);

  useEffect(() => loader.clear, [loader]);

  const state = loader.use();
  useEffect(() => {
    if (!place || loader.get().outdated) return;
    // Whoever comes back may have lost the right to see it.
    leftValues().set(place, isRefusal(state.error) ? undefined : state.value);
  }, [loader, place, state]);
  const hasBegun = state.loading || state.value !== undefined || state.error !== undefined;
  return {
    ...state,
    /** Also true before the first load has begun. */
    loading: state.loading || (item !== null && !hasBegun),
    reload: useCallback(async () => {
      if (item !== null) await loader.load(ask);
    }, [item, loader, ask]),
    renew: loader.renew,
    change: loader.change,
    put: loader.put,
  };
}

/**
 * Loads anew what others change, too, whenever the user comes back to it: from another tab, or from
 * another window. What takes many requests can wait for a return that finds it open.
 */
export function useRenewed<Renewed extends Renewable>(load: Renewed, isOpen = true) {
  const inSight = useContext(InSight);
  const { renew } = load;
  const isSeen = useEffectEvent(() => isOpen && !document.hidden);
  useEffect(() => {
    if (!inSight) return;
    const onReturn = () => isSeen() && renew();
    onReturn();
    window.addEventListener("focus", onReturn);
    // Another window has gone from in front of it.
    document.addEventListener("visibilitychange", onReturn);
    return () => {
      window.removeEventListener("focus", onReturn);
      document.removeEventListener("visibilitychange", onReturn);
    };
  }, [inSight, renew]);
  return load;
}

const FOLLOW_MS = 3000;

/** Looks for what is to come every few seconds, for as long as somebody can see it. */
export function useFollowed({ renew }: Renewable, isToCome: boolean) {
  const isFollowed = useContext(InSight) && isToCome;
  useEffect(() => {
    if (!isFollowed) return;
    const timer = setInterval(() => document.hidden || renew(), FOLLOW_MS);
    return () => clearInterval(timer);
  }, [isFollowed, renew]);
}

/** What one place shows of several loads, which is there once all of them have come. */
export function together(...loads: Load<unknown>[]): Load<unknown> {
  const values = loads.map(({ value }) => value);
  return {
    value: values.includes(undefined) ? undefined : values,
    error: loads.find(({ error }) => error !== undefined)?.error,
    loading: loads.some(({ loading }) => loading),
    outdated: loads.some(({ outdated }) => outdated),
    reload: () => Promise.all(loads.map(({ reload }) => reload())),
  };
}
