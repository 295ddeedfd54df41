import { useLayoutEffect } from "react";
import { Navigate, Outlet, useLocation } from "react-router";
import { nameOfMember, useMember, useMemberScope } from "@/renderer/client/session/memberScope";
import { withdrawQuestions } from "@/renderer/kit/questions";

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
  const pathname = path.replace(/\/+$/, "");
  return DETAIL_SCREENS.find(([below]) => pathname.startsWith(below))?.[1] ?? null;
}

/** Who has visited each entry of the history first. */
const visitors = new Map<string, string>();

/** Where to go instead when the address, on the way back and forward, too, is another member's. */
function useWayOut() {
  const { pathname, key } = useLocation();
  const present = nameOfMember(useMember());
  if (!present) return null;
  const visitor = visitors.get(key) ?? present;
  visitors.set(key, visitor);
  return visitor === present ? null : resolveDesktopOrgSwitchPath(pathname);
}

/**
 * Draws its screens anew for each person and organisation, so that nothing typed, chosen or loaded
 * for one stands there for the next, nor a question about it.
 */
export function MemberScreens() {
  const scope = useMemberScope();
  const wayOut = useWayOut();
  // biome-ignore lint/correctness/useExhaustiveDependencies: at the end of each scope
  useLayoutEffect(() => withdrawQuestions, [scope]);
  return wayOut ? <Navigate replace to={wayOut} /> : <Outlet key={scope} />;
}
