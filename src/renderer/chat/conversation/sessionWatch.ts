import { pauseAfter } from "@/renderer/client/chats/sessionReads";
import { untilVisible } from "@/renderer/kit/visibility";
import { wait } from "@/renderer/kit/wait";

const POLL_MS = 1800;

/** Looks again and again, as long as somebody can see it and `look` finds something to look at. */
export function createSessionWatch(
  look: (signal: AbortSignal) => Promise<boolean>,
  /** Answers whether to look again all the same. */
  onFailure: (error: unknown) => boolean,
) {
  let watching = new AbortController();

  async function start() {
    watching.abort();
    watching = new AbortController();
    const { signal } = watching;
    let lastLookMs = 0;
    while (!signal.aborted) {
      let pause = POLL_MS;
      const begun = performance.now();
      try {
        if (!(await look(signal))) return;
        const lookMs = performance.now() - begun;
        // One answer that is late, as after a tunnel, does not make a slow line.
        pause = Math.max(POLL_MS, pauseAfter(Math.min(lookMs, lastLookMs)));
        lastLookMs = lookMs;
      } catch (error) {
        if (!signal.aborted && !onFailure(error)) return;
      }
      await wait(pause);
      await untilVisible(signal);
    }
  }

  return { start, pause: () => watching.abort() };
}
