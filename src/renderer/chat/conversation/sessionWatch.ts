import { untilVisible } from "@/renderer/kit/visibility";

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
    while (!signal.aborted) {
      try {
        if (!(await look(signal))) return;
      } catch (error) {
        if (!signal.aborted && !onFailure(error)) return;
      }
      await new Promise((resolve) => setTimeout(resolve, POLL_MS));
      await untilVisible(signal);
    }
  }

  return { start, pause: () => watching.abort() };
}
