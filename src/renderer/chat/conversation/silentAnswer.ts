const SILENCE_MS = 3_000;
/** A question to the user may stay open for hours. */
const LONGEST_SILENCE_MS = 60_000;
/** The service may tell of a piece a moment before it arrives. */
const ON_ITS_WAY_MS = 1_000;

async function arrivesWithin(limitMs: number, piece: Promise<unknown>) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<boolean>((resolve) => {
    timer = setTimeout(resolve, limitMs, false);
  });
  const arrival = piece.then(
    () => true,
    () => true,
  );
  const isThere = await Promise.race([arrival, late]);
  clearTimeout(timer);
  return isThere;
}

/** The service goes on with an answer, but its connection does not. */
export class HeldUp extends TypeError {
  // By this word the AI SDK knows that the turn runs on.
  override message = "Failed to fetch: the answer goes on without this connection";
}

/**
 * Waits for what a connection brings next. An agent at work says nothing for a while, and a connection
 * that sleep, a lost network or a proxy holds up says nothing for good: it has failed once `extent`,
 * which is how much the service has of the answer, grows without it. A whole answer is infinite. What has
 * `arrived` is no news: the service may write it down later than it sends it. Looks that take long begin
 * after `pauseMs`.
 */
export async function hear<Piece>(
  piece: Promise<Piece>,
  extent: () => Promise<number>,
  pauseMs: number,
  arrived = () => 0,
) {
  let before = Number.MAX_VALUE;
  let silence = Math.max(SILENCE_MS, pauseMs);
  while (!(await arrivesWithin(silence, piece))) {
    silence = Math.min(silence * 1.5, LONGEST_SILENCE_MS);
    // What arrives now does not wait for a look that hangs.
    const now = await Promise.race([piece.then(() => before), extent()]).catch(() => before);
    const isAhead = now > Math.max(before, arrived());
    if (isAhead && !(await arrivesWithin(ON_ITS_WAY_MS, piece))) {
      throw new HeldUp();
    }
    before = now;
  }
  return piece;
}

/** Passes an answer on as it arrives, and fails when its connection has. */
export function hearAll(
  answer: ReadableStream<Uint8Array>,
  extent: () => Promise<number>,
  pauseMs: number,
  arrived: () => number,
) {
  const reader = answer.getReader();
  return new ReadableStream<Uint8Array>({
    async pull(controller) {
      try {
        const { done, value } = await hear(reader.read(), extent, pauseMs, arrived);
        if (done) controller.close();
        else controller.enqueue(value);
      } catch (error) {
        reader.cancel().catch(() => {});
        throw error;
      }
    },
    cancel: (reason) => reader.cancel(reason),
  });
}
