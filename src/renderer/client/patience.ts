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

const LONGEST_OPENING_MS = 2000;

/** Lets an edit begin with what others have written by now, unless that takes too long to come. */
export const reloadInTime = (reload: () => Promise<unknown>) =>
  Promise.race([reload(), new Promise((resolve) => setTimeout(resolve, LONGEST_OPENING_MS))]);
