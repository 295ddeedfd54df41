import { useEffect, useRef, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { useAuth } from "@/renderer/client/session/auth";
import { useMember } from "@/renderer/client/session/memberScope";
import { resolveSignedOutNavigation } from "@/renderer/client/session/sessionEnd";
import { openOfflineDrafts } from "@/renderer/docs/documentDrafts";

const AUTH_ENTER_CLEAR_MS = 400;

function shouldPlayAuthEnterTransition(previousSignedIn: boolean | null, isSignedIn: boolean) {
  return previousSignedIn === false && isSignedIn;
}

/** True for a moment after a sign-in, while the frame makes its entrance. */
export function useAuthEnterTransition(isSignedIn: boolean, loading: boolean) {
  const [playing, setPlaying] = useState(false);
  const settled = useRef<boolean | null>(null);

  useEffect(() => {
    if (loading) return;
    if (shouldPlayAuthEnterTransition(settled.current, isSignedIn)) setPlaying(true);
    settled.current = isSignedIn;
  }, [isSignedIn, loading]);

  useEffect(() => {
    if (!playing) return;
    const timer = setTimeout(() => setPlaying(false), AUTH_ENTER_CLEAR_MS);
    return () => clearTimeout(timer);
  }, [playing]);

  return playing;
}

/** Takes a signed-out user away from screens that need a session. */
export function useSignedOutGuard() {
  const { isSignedIn, loading } = useAuth();
  const { key } = useLocation();
  const navigate = useNavigate();

  // biome-ignore lint/correctness/useExhaustiveDependencies: every new location is a reason to look
  useEffect(() => {
    if (loading || isSignedIn) return;
    // What is drawn may be a step behind the address.
    const { pathname, search } = new URL(window.location.hash.slice(1), window.location.origin);
    const target = resolveSignedOutNavigation(pathname, search);
    if (target) void navigate(target, { replace: true });
  }, [isSignedIn, loading, key, navigate]);
}

/** Sends the texts of documents that wait on this computer as soon as the service answers again. */
export function useDocumentDrafts() {
  const member = useMember();

  // biome-ignore lint/correctness/useExhaustiveDependencies: each member has drafts of their own
  useEffect(() => {
    async function send() {
      if (openOfflineDrafts().all().length === 0) return;
      const { sendDrafts } = await import("@/renderer/docs/documentSync");
      await sendDrafts();
    }
    void send();
    window.addEventListener("online", send);
    return () => window.removeEventListener("online", send);
  }, [member]);
}
