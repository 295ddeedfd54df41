import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import type { ServiceCredentials } from "../http";
import { desktopAuth } from "./auth";
import { memberSignal } from "./memberScope";

/**
 * Makes a call as the signed-in user, and fails with a text for the screen when there is none.
 *
 * It belongs to the person and organisation for whom it was ordered: once they are left, nothing is
 * sent any more, and an answer that is still on its way ends in an `AbortError`, so that whatever
 * follows the call does not happen for somebody else. Something that has begun before the call
 * hands on the `memberSignal()` of its beginning as `ordered`.
 */
export async function callService<Reply>(
  call: (credentials: ServiceCredentials) => Promise<Reply>,
  ordered = memberSignal(),
): Promise<Reply> {
  try {
    const credentials = await desktopAuth();
    ordered.throwIfAborted();
    if (!credentials) {
      throw new Error(getDesktopShellMessages(readStoredLocale()).authRequiredBrowser);
    }
    return await call(credentials);
  } finally {
    ordered.throwIfAborted();
  }
}
