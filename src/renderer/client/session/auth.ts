import { leaveBy } from "@/renderer/kit/leaving";
import { fetchApiJson, type JsonRequest } from "../requests";
import { memberOf, memberSignal, recognizeMember, useMember } from "./memberScope";
import { createOwnedStore, createPassingStore } from "./ownedStore";
import { useUserProfile } from "./profile";
import { signOut } from "./signIn";
import { getTokens } from "./tokens";

/** One call to the runtime API as the signed-in user. */
export async function fetchZavikApi<Reply>(path: string, request?: JsonRequest) {
  const { accessToken, organizationId } = await getTokens();
  if (!accessToken) throw new Error("Not authenticated");
  return fetchApiJson<Reply>(path, { accessToken, organizationId }, request);
}

interface SessionReading {
  /** True until the session has been read for the first time. */
  loading: boolean;
  /** Why that has failed; the user then counts as signed out. */
  error?: unknown;
}

const start = memberSignal();
const reading = createPassingStore<SessionReading>(() => ({ loading: memberSignal() === start }));

/** Finds out who has been signed in since before the start, unless somebody signs in meanwhile. */
export async function refreshDesktopAuth() {
  const own = reading.present();
  try {
    recognizeMember(memberOf(await getTokens()));
    own.set({ loading: false });
  } catch (error) {
    own.set({ loading: false, error });
  }
}

/** The user has asked to be signed out, which the service may take a while to hear. */
const signingOut = createOwnedStore(() => false);

async function signOutOnce() {
  const running = signingOut.present();
  if (running.get()) return;
  await leaveBy(async () => {
    running.set(true);
    await signOut().finally(() => running.set(false));
  });
}

/** What the screens know of the session. Calls read their token by themselves. */
export function useAuth() {
  const { loading, error } = reading.use();
  const isSignedIn = useMember() !== null;
  const profile = useUserProfile();
  const isSigningOut = signingOut.use();
  return {
    profile,
    loading,
    error,
    isSignedIn,
    /** At the start the frame counts on whoever was signed in last, and need not change. */
    hasUser: loading ? profile !== null : isSignedIn,
    refresh: refreshDesktopAuth,
    signOut: signOutOnce,
    isSigningOut,
  };
}
