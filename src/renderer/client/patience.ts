const RETRY_DELAYS_MS = [400, 1200];

/** A service that is not well may be again a moment later, so it is asked three times. */
export async function askPatiently<Answer>(
  ask: () => Promise<Answer>,
  isFinal: (error: unknown) => boolean,
  [delay, ...laterDelays] = RETRY_DELAYS_MS,
): Promise<Answer> {
  try {
    return await ask();
  } catch (error) {
    if (delay === undefined || isFinal(error)) throw error;
    await new Promise((resolve) => setTimeout(resolve, delay));
    return askPatiently(ask, isFinal, laterDelays);
  }
}
