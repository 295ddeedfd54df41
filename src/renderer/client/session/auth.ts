import { useEffect } from "react";
import { leaveBy } from "@/renderer/kit/leaving";
import { createStore } from "@/renderer/kit/store";
import { fetchApiJson, type JsonRequest } from "../requests";
import {
  currentMember,
  memberOf,
  memberSignal,
  recognizeMember,
  subscribeMember,
  subscribeMemberScope,
} from "./memberScope";
import { createOwnedStore } from "./ownedStore";
import { type DesktopUserProfile, readStoredUserProfile } from "./profile";
import { signOut } from "./signIn";
import { type DesktopAuthTokens, getTokens } from "./tokens";

/** What the screens know of the session. Calls read their token by themselves. */
interface DesktopAuthSnapshot {
  tokens: DesktopAuthTokens | null;
  profile: DesktopUserProfile | null;
  /** True until the session has been read for the first time. */
  loading: boolean;
  /** Why the first reading failed; the user then counts as signed out. */
  error?: unknown;
}

/** One call to the runtime API as the signed-in user. */
export async function fetchZavikApi<Reply>(path: string, request?: JsonRequest) {
  const { accessToken, organizationId } = await getTokens();
  if (!accessToken) throw new Error("Not authenticated");
  return fetchApiJson<Reply>(path, { accessToken, organizationId }, request);
}

const snapshot = createStore<DesktopAuthSnapshot>({
  tokens: null,
  profile: readStoredUserProfile(),
  loading: true,
});

export const getDesktopAuthSnapshot = snapshot.get;

// What belongs to a member changes at once, and the screens with it.
subscribeMember(() => {
  const member = currentMember();
  snapshot.set(({ tokens, ...before }) => {
    if (!member) return { ...before, tokens: null, profile: null };
    const { organizationId } = member;
    return { ...before, tokens: tokens && { ...tokens, organizationId } };
  });
});

let latestRead: Promise<void> | undefined;

async function readSession() {
  const scope = memberSignal();
  try {
    const tokens = await getTokens();
    // Whoever has ended it has the session read anew.
    if (scope.aborted) return;
    recognizeMember(memberOf(tokens));
    snapshot.set({ tokens, profile: readStoredUserProfile(), loading: false });
  } catch (error) {
    if (!snapshot.get().loading && !snapshot.get().error) throw error;
    snapshot.set({ tokens: null, profile: null, loading: false, error });
  }
}

export function refreshDesktopAuth() {
  latestRead = readSession();
  return latestRead;
}

let wired = false;

export function ensureDesktopAuthHydrated() {
  if (!wired) {
    wired = true;
    subscribeMemberScope(() => {
      refreshDesktopAuth().catch((error) => console.warn("[auth] session not read", error));
    });
  }
  return latestRead ?? refreshDesktopAuth();
}

/** The user has asked to be signed out, which the service may take a while to hear. */
const signingOut = createOwnedStore(() => false);

async function signOutAndRefresh() {
  const running = signingOut.present();
  if (running.get()) return;
  await leaveBy(async () => {
    running.set(true);
    await signOut().finally(() => running.set(false));
    await refreshDesktopAuth();
  });
}

export function useAuth() {
  const { tokens, profile, loading, error } = snapshot.use();
  const isSigningOut = signingOut.use();
  useEffect(() => {
    void ensureDesktopAuthHydrated();
  }, []);
  return {
    tokens,
    profile,
    loading,
    error,
    isSignedIn: Boolean(tokens?.accessToken),
    /** At the start the frame counts on whoever was signed in last, and need not change. */
    hasUser: loading ? profile !== null : Boolean(tokens?.accessToken),
    refresh: refreshDesktopAuth,
    signOut: signOutAndRefresh,
    isSigningOut,
  };
}
