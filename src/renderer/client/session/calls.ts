import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { hasNotLeft } from "../errors";
import type { ServiceCredentials } from "../http";
import { memberSignal } from "./memberScope";
import { ensureFreshAccessToken, withUnauthorizedRetry } from "./renewal";
import { getTokens } from "./tokens";

/** What every call carries, read just before it is made; null when signed out. */
async function desktopAuth() {
  const accessToken = await ensureFreshAccessToken();
  if (!accessToken) return null;
  const { organizationId } = await getTokens();
  return { accessToken, organizationId };
}

/** How far a call had come when it failed. One that is done has only lost whoever made it. */
type Stage = "unsent" | "sent" | "done";

const stages = new WeakMap<object, Stage>();

/** What is known of the call that has failed with this error; undefined for other errors. */
export const stageOf = (error: unknown) => stages.get(error as object);

/**
 * Makes a call as the signed-in user, and fails with a text for the screen when there is none.
 *
 * It belongs to the person and organisation for whom it was made: once they are left, nothing is
 * sent any more, and an answer that is still on its way ends in an `AbortError`, so that whatever
 * follows the call does not happen for somebody else.
 */
export async function callService<Reply>(
  call: (credentials: ServiceCredentials) => Promise<Reply>,
): Promise<Reply> {
  const member = memberSignal();
  let stage: Stage = "unsent";
  try {
    const credentials = await desktopAuth();
    member.throwIfAborted();
    if (!credentials) {
      throw new Error(getDesktopShellMessages(readStoredLocale()).authRequiredBrowser);
    }
    stage = "sent";
    const reply = await withUnauthorizedRetry(credentials, call);
    stage = "done";
    member.throwIfAborted();
    return reply;
  } catch (error) {
    // One of its own, since others of the same member may have come less far.
    const failure = member.aborted ? new DOMException("Its member has left", "AbortError") : error;
    stages.set(failure as object, hasNotLeft(error) ? "unsent" : stage);
    throw failure;
  }
}
