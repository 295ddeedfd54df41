import { createStore } from "@/renderer/kit/store";
import type { DesktopUserProfile } from "../session/profile";

/** The session in the form that views shared with the web application read. */
interface WebSession {
  data: { user: { id: string; email?: string | null; name?: string | null } } | null;
  status: "loading" | "authenticated" | "unauthenticated";
}

const session = createStore<WebSession>({ data: null, status: "unauthenticated" });

function isSame(a: WebSession, b: WebSession) {
  const [userA, userB] = [a.data?.user, b.data?.user];
  return (
    a.status === b.status &&
    userA?.id === userB?.id &&
    userA?.email === userB?.email &&
    userA?.name === userB?.name
  );
}

function setDesktopWebSession(next: WebSession) {
  session.set((current) => (isSame(current, next) ? current : next));
}

/** Hands the client's own sign-in on to those views. */
export function publishDesktopWebSession(
  isSignedIn: boolean,
  loading: boolean,
  profile: DesktopUserProfile | null,
) {
  if (loading) return setDesktopWebSession({ data: null, status: "loading" });
  if (!isSignedIn) return setDesktopWebSession({ data: null, status: "unauthenticated" });
  const user = profile
    ? { id: profile.id, email: profile.email, name: profile.displayName }
    : { id: "desktop-user" };
  setDesktopWebSession({ data: { user }, status: "authenticated" });
}

export const useSession = () => session.use();
