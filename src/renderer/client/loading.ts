import { useCallback, useContext, useEffect, useMemo, useRef } from "react";
import { InSight } from "@/renderer/kit/inSight";
import { createStore } from "@/renderer/kit/store";
import { isRetryableDesktopFetchError } from "./errors";
import { memberSignal } from "./session/memberScope";

export interface Loaded<Value> {
  /** What the last successful load has brought, with all changes since; it stays while others run. */
  value: Value | undefined;
  /** Why the last load has failed; it stays until the next one has ended. */
  error: unknown;
  loading: boolean;
  /** The value answers an earlier query than the one that is asked now. */
  outdated: boolean;
}

export interface Load<Value> extends Loaded<Value> {
  reload(): Promise<unknown>;
}

/** What can be loaded anew without having been asked for. */
interface Renewable {
  renew(): void;
}

type Request<Value> = (signal: AbortSignal) => Promise<Value>;

/**
 * Gives each attempt a signal that ends when a newer attempt starts or the session's scope is
 * over. Work that arrives with an ended signal is dropped.
 */
function latestOnly() {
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

/** A load that takes longer is given up for a new one. */
const LONGEST_LOAD_MS = 30_000;

interface Change<Value> {
  apply(value: Value): Value;
  /** The service has taken it. */
  made: boolean;
}

/**
 * Holds what a load has brought, and the changes that the user has made to it since. Only the
 * latest load counts, and nothing that began earlier takes a change back.
 */
export function createLoader<Value>() {
  const nothing: Loaded<Value> = {
    value: undefined,
    error: undefined,
    loading: false,
    outdated: false,
  };
  const { get, set, subscribe, use } = createStore(nothing);
  const attempts = latestOnly();
  let latestRequest: Request<Value> | undefined;
  let latestStart = 0;
  /** As the service has sent it. What is shown has the changes on top. */
  let loaded: Value | undefined;
  let changes: Change<Value>[] = [];

  const apply = (value: Value | undefined, { apply }: Change<Value>) =>
    value === undefined ? undefined : apply(value);

  /** A change that is made stays on top only for a load that has begun before. */
  function settleMade() {
    const firstOpen = changes.findIndex(({ made }) => !made);
    const made = firstOpen < 0 ? changes.length : firstOpen;
    loaded = changes.slice(0, made).reduce(apply, loaded);
    changes = changes.slice(made);
  }

  function show(news?: Partial<Loaded<Value>>) {
    const state = { ...get(), ...news };
    if (!state.loading) settleMade();
    set({ ...state, value: changes.reduce(apply, loaded) });
  }

  async function load(request: Request<Value>, outdated = get().outdated) {
    latestRequest = request;
    latestStart = performance.now();
    const member = memberSignal();
    const signal = attempts.start();
    // It stays for nobody else.
    signal.addEventListener("abort", () => {
      if (member.aborted) clear();
    });
    settleMade();
    show({ loading: true, outdated });
    try {
      const answer = await request(signal);
      if (signal.aborted) return;
      loaded = answer;
      show({ error: undefined, loading: false, outdated: false });
    } catch (error) {
      if (signal.aborted) return;
      show({ error, loading: false });
      // A failure that was put into words for the screen has its reason as its cause.
      if (!isRetryableDesktopFetchError((error as Error).cause ?? error)) return;
      // Nobody has to try again by hand what only the connection has kept from them.
      window.addEventListener("online", () => load(request), { once: true, signal });
    }
  }

  /**
   * Loads the same again, for news that nobody has ordered. It leaves a load that runs alone, or a slow
   * service would never get to answer.
   */
  function renew() {
    const runs = get().loading && performance.now() - latestStart < LONGEST_LOAD_MS;
    if (latestRequest && !runs) void load(latestRequest);
  }

  /**
   * Shows a change at once, while `send` tells the service. When that fails, this change alone goes
   * back, the list is loaded anew, since nobody knows for certain what the service now holds, and
   * the promise rejects with the reason.
   *
   * `apply` may see a value that has the change already, and then leaves it as it is.
   */
  async function change(apply: (value: Value) => Value, send: () => Promise<unknown>) {
    const own: Change<Value> = { apply, made: false };
    changes = [...changes, own];
    show();
    try {
      await send();
      own.made = true;
      show();
    } catch (error) {
      if (changes.includes(own)) {
        changes = changes.filter((each) => each !== own);
        show();
        if (latestRequest) void load(latestRequest);
      }
      throw error;
    }
  }

  /** Takes over what the service has already made: a new record, the next page, a saved version. */
  function put(apply: (value: Value) => Value) {
    changes = [...changes, { apply, made: true }];
    show();
  }

  function clear() {
    attempts.stop();
    latestRequest = undefined;
    loaded = undefined;
    changes = [];
    set(nothing);
  }

  return { get, subscribe, use, load, renew, change, put, clear };
}

/**
 * Loads what a screen shows when it is first drawn, as it is anew for each member. Another `item`
 * begins with nothing; without one there is nothing to load yet. Another `query` (a filter, a
 * search) keeps the old answer until the new one is there.
 */
export function useLoaded<Value>(item: string | null, request: Request<Value>, query = "") {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another item has a loader of its own
  const loader = useMemo(() => createLoader<Value>(), [item]);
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
 * another window.
 */
export function useRenewed<Renewed extends Renewable>(load: Renewed) {
  const inSight = useContext(InSight);
  const { renew } = load;
  useEffect(() => {
    if (!inSight) return;
    const onReturn = () => document.hidden || renew();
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
