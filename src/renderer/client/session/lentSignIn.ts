import { chatSettings } from "../chats/storedSettings";
import { currentMember, memberOf, nameOfMember } from "./memberScope";
import { getTokens } from "./tokens";

/**
 * Lends the host the sign-in with which it calls the service. From then on agents may ask it for
 * work, so it learns at the same moment what each of the person's chats may do. Answers whether
 * there is an organisation for which it can be asked.
 */
export async function lendToHost() {
  const session = await getTokens();
  const { accessToken } = session;
  const member = memberOf(session);
  if (!accessToken || !member?.organizationId) return false;
  const present = currentMember();
  // In the middle of a switch the settings are still the old ones; its end lends the new sign-in.
  if (!present || nameOfMember(present) !== nameOfMember(member)) return true;
  const { personId, organizationId } = member;
  const auth = { accessToken, personId, organizationId };
  await window.api?.localExecutor.setAuth(auth, chatSettings.get().bySession);
  return true;
}
