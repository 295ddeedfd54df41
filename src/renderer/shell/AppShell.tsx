import { type ReactNode, useRef } from "react";
import { Outlet, useLocation } from "react-router";
import { useAnsweredElsewhere } from "@/renderer/chat/answeredElsewhere";
import { useAuth } from "@/renderer/client/session/auth";
import { cn } from "@/renderer/kit/classes";
import { useOrganizationSwitch } from "./account/organizationSwitch";
import { useAuthEnterTransition, useDocumentDrafts, useSignedOutGuard } from "./frameDuties";
import { useDesktopHostPresence } from "./hostPresence";
import { useNotificationNavigate, useRequestOsNotifications } from "./inbox/systemNotices";
import { isAgentRoute } from "./navigation";
import { useOpenedScreen } from "./openedScreen";
import { usePageKeys } from "./pageKeys";
import { Sidebar } from "./Sidebar";
import { useScrollPlaces } from "./scrollPlaces";
import { useDesktopAgentSessionsHost } from "./sessions/chatList";
import { useSidebarCollapsed, useSidebarWidth } from "./sidebarState";
import { TitleBar } from "./TitleBar";
import { UpdateBanner } from "./UpdateBanner";

/** The frame around every screen. `fallback` stands in for the current route's screen. */
export function AppShell({ fallback }: { fallback?: ReactNode }) {
  const { isSignedIn, loading } = useAuth();
  const entering = useAuthEnterTransition(isSignedIn, loading);
  useSignedOutGuard();
  const { collapsed, toggle, setCollapsed } = useSidebarCollapsed();
  const sidebarWidth = useSidebarWidth();
  useDesktopAgentSessionsHost();
  useDesktopHostPresence();
  useAnsweredElsewhere();
  useDocumentDrafts();
  useRequestOsNotifications();
  useNotificationNavigate();
  const frame = useRef<HTMLDivElement>(null);
  usePageKeys(frame);
  const { switchingTo } = useOrganizationSwitch();
  const screen = useRef<HTMLElement>(null);
  useScrollPlaces(screen);
  useOpenedScreen(screen);
  // The chat panes are sheets of their own.
  const hasOwnSheets = isAgentRoute(useLocation().pathname) && !fallback;

  return (
    <div ref={frame} className={cn("flex h-screen", entering && "animate-enter")}>
      <Sidebar
        collapsed={collapsed}
        onToggleSidebar={toggle}
        onExpandSidebar={() => setCollapsed(false)}
        {...sidebarWidth}
      />
      <div className="flex min-w-0 flex-1 flex-col pr-(--sheet-gap) pb-(--sheet-gap)">
        <TitleBar sidebarCollapsed={collapsed} onToggleSidebar={toggle} />
        <UpdateBanner />
        <main
          ref={screen}
          tabIndex={-1}
          // The rest of a sentence would land in the other organisation.
          inert={switchingTo !== null}
          className={cn(
            "relative min-h-0 flex-1 outline-none transition-opacity inert:opacity-50 inert:delay-500",
            hasOwnSheets
              ? "flex flex-col"
              : "overflow-y-auto rounded-sheet bg-background shadow-sheet [scrollbar-gutter:stable_both-edges]",
          )}
        >
          {fallback ?? <Outlet />}
        </main>
      </div>
    </div>
  );
}
