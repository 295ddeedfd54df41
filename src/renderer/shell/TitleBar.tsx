import { Columns2 } from "lucide-react";
import { useLocation } from "react-router";
import { WaitingApprovalsLink } from "@/renderer/approvals/WaitingApprovalsLink";
import {
  AGENT_SPLIT_MAX_LEAVES,
  countLeaves,
  useAgentSplitLayout,
} from "@/renderer/chat/workspace/splitLayout";
import { useMember } from "@/renderer/client/session/memberScope";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { RecordingButton } from "@/renderer/recording/RecordingButton";
import { UnsentRecordings } from "@/renderer/recording/UnsentRecordings";
import { FramePart } from "./FramePart";
import { NotificationInboxButton } from "./inbox/NotificationInboxButton";
import { getDesktopShellSections, isAgentRoute, resolveActiveNavItem } from "./navigation";
import { ShellNavigationControls } from "./ShellNavigationControls";

interface TitleBarProps {
  sidebarCollapsed: boolean;
  onToggleSidebar(): void;
}

function SplitRightButton() {
  const text = getDesktopShellMessages(useLocale().locale);
  const { layout, focusedPaneId, splitPane } = useAgentSplitLayout();
  const atLimit = countLeaves(layout) >= AGENT_SPLIT_MAX_LEAVES;
  return (
    <IconButton
      label={atLimit ? text.titleSplitRightDisabled : text.titleSplitRight}
      disabled={atLimit}
      onClick={() => splitPane({ targetPaneId: focusedPaneId, edge: "right", sessionId: null })}
    >
      <Columns2 aria-hidden />
    </IconButton>
  );
}

export function TitleBar({ sidebarCollapsed, onToggleSidebar }: TitleBarProps) {
  const { locale } = useLocale();
  const { pathname } = useLocation();
  const isSignedIn = useMember() !== null;
  const isChat = isAgentRoute(pathname);
  const section = resolveActiveNavItem(pathname, getDesktopShellSections(locale));
  return (
    <header className="drag flex h-(--titlebar-height) shrink-0 select-none items-center gap-0.5">
      <div
        className={cn(
          "flex min-w-0 flex-1 items-center gap-2 overflow-hidden pl-4 text-muted-foreground",
          // Window buttons at the left reach over the collapsed sidebar.
          sidebarCollapsed &&
            "pl-[max(1rem,calc(0.5rem+var(--window-controls-start)-var(--sidebar-collapsed-width)))]",
        )}
      >
        {sidebarCollapsed && (
          <ShellNavigationControls
            sidebarCollapsed={sidebarCollapsed}
            onToggleSidebar={onToggleSidebar}
          />
        )}
        <b className="min-w-0 truncate font-medium text-soft-foreground">
          {section?.label ?? getDesktopShellMessages(locale).titleWorkspaceFallback}
        </b>
        {section && (
          <span className="min-w-0 shrink-9999 truncate">
            <span aria-hidden className="mr-2 text-faint">
              /
            </span>
            {section.context}
          </span>
        )}
      </div>
      {/* A sign that goes leads to the bell: a second press on it must not end a meeting beside it. */}
      <div className="contents" data-next-focus="[aria-haspopup=menu]">
        {isSignedIn && <UnsentRecordings />}
        {/* What a chat shows itself. */}
        {isSignedIn && !isChat && (
          <>
            <WaitingApprovalsLink />
            <RecordingButton endsOnly />
          </>
        )}
        <FramePart name="inbox">
          <NotificationInboxButton />
        </FramePart>
      </div>
      {isChat && <SplitRightButton />}
      {/* Room for the window buttons, which the host draws over the page. */}
      <div aria-hidden className="w-[calc(var(--window-controls-end)-var(--sheet-gap))] shrink-0" />
    </header>
  );
}
