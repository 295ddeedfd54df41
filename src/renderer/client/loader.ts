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

export type LoadRequest<Value> = (signal: AbortSignal) => Promise<Value>;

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

/** A failure that was put into words for the screen has its reason as its cause. */
export const isRefusal = (error: unknown) =>
  error !== undefined && !isRetryableDesktopFetchError((error as Error).cause ?? error);

/** A load that takes longer is given up for a new one. */
const LONGEST_LOAD_MS = 30_000;

interface Change<Value> {
  apply(value: Value): Value;
  /** The service has taken it. */
  made: boolean;
}

/**
 * Holds what a load has brought, and the changes that the user has made to it since. Only the
 * latest load counts, and nothing that began earlier takes a change back. Until the first one has ended,
 * it holds what an earlier one has `left` of the same.
 */
export function createLoader<Value>(left?: Value) {
  const nothing: Loaded<Value> = {
    value: undefined,
    error: undefined,
    loading: false,
    outdated: false,
  };
  const { get, set, subscribe, use } = createStore({ ...nothing, value: left });
  const attempts = latestOnly();
  let latestRequest: LoadRequest<Value> | undefined;
  let latestStart = 0;
  /** As the service has sent it. What is shown has the changes on top. */
  let loaded = left;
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

  async function load(request: LoadRequest<Value>, outdated = get().outdated) {
    const isLeft = left !== undefined && latestRequest === undefined;
    latestRequest = request;
    latestStart = performance.now();
    const member = memberSignal();
    const signal = attempts.start();
    // It stays for nobody else.
    signal.addEventListener("abort", () => {
      if (member.aborted) clear();
    });
    settleMade();
    show({ loading: true, outdated: outdated && !isLeft });
    try {
      const answer = await request(signal);
      if (signal.aborted) return;
      loaded = answer;
      show({ error: undefined, loading: false, outdated: false });
    } catch (error) {
      if (signal.aborted) return;
      show({ error, loading: false });
      if (isRefusal(error)) return;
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
