import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { useAuth } from "@/renderer/client/session/auth";
import { subscribeDesktopOrganizationSwitch } from "@/renderer/client/session/organizations";
import { resolveSignedOutNavigation } from "@/renderer/client/session/sessionEnd";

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
  const { pathname, search } = useLocation();
  const navigate = useNavigate();

  useEffect(() => {
    if (loading || isSignedIn) return;
    const target = resolveSignedOutNavigation(pathname, search);
    if (target) void navigate(target, { replace: true });
  }, [isSignedIn, loading, pathname, search, navigate]);
}

const DETAIL_SCREENS: [below: string, list: string][] = [
  ["/feed/", "/feed"],
  ["/docs/", "/docs"],
  ["/agent/", "/agent"],
  ["/plugins/experts/", "/plugins"],
  ["/plugins/skills/", "/plugins"],
  ["/plugins/connections/", "/plugins"],
  ["/plugins/local/", "/plugins"],
];

/** What a detail screen shows belongs to one organisation; its list exists in each. */
function resolveDesktopOrgSwitchPath(path: string) {
  const pathname = path.replace(/\?.*/, "").replace(/\/+$/, "");
  return DETAIL_SCREENS.find(([below]) => pathname.startsWith(below))?.[1] ?? null;
}

export function useDesktopOrgSwitchNavigation() {
  const { pathname, key } = useLocation();
  const navigate = useNavigate();
  const organizationId = useAuth().tokens?.organizationId;
  /** In which organisation each entry of the history was visited first. */
  const visitedIn = useRef(new Map<string, string>());

  // On the way back and forward, too. Before the screen begins to load anything.
  useLayoutEffect(() => {
    if (!organizationId) return;
    const home = visitedIn.current.get(key) ?? organizationId;
    visitedIn.current.set(key, home);
    const list = home === organizationId ? null : resolveDesktopOrgSwitchPath(pathname);
    if (list) void navigate(list, { replace: true });
  }, [key, pathname, organizationId, navigate]);

  useEffect(
    () =>
      subscribeDesktopOrganizationSwitch(() => {
        const list = resolveDesktopOrgSwitchPath(pathname);
        if (list) void navigate(list, { replace: true });
      }),
    [pathname, navigate],
  );
}
