import { useAuth } from "../session/auth";

/** The session in the form that views shared with the web application read. */
interface WebSession {
  data: { user: { id: string; email?: string | null; name?: string | null } } | null;
  status: "loading" | "authenticated" | "unauthenticated";
}

export function useSession(): WebSession {
  const { isSignedIn, loading, profile } = useAuth();
  if (loading) return { data: null, status: "loading" };
  if (!isSignedIn) return { data: null, status: "unauthenticated" };
  const user = profile
    ? { id: profile.id, email: profile.email, name: profile.displayName }
    : { id: "desktop-user" };
  return { data: { user }, status: "authenticated" };
}
