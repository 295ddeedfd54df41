import type { KeyboardEvent, PointerEvent } from "react";
import { NavLink } from "react-router";
import { useAuth } from "@/renderer/client/session/auth";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { cn } from "@/renderer/kit/classes";
import { AgentRailActions, AgentRailSessions } from "./AgentRail";
import { AccountPanel } from "./account/AccountPanel";
import { FramePart } from "./FramePart";
import { getDesktopNavItems } from "./navigation";
import { ShellNavigationControls } from "./ShellNavigationControls";
import { SidebarEntryLabel, sidebarEntryClasses } from "./SidebarEntry";
import { SIDEBAR_WIDTH_MAX_PX, SIDEBAR_WIDTH_MIN_PX } from "./sidebarState";

interface SidebarProps {
  collapsed: boolean;
  widthPx: number;
  isResizing: boolean;
  onToggleSidebar(): void;
  onExpandSidebar(): void;
  onResizePointerDown(event: PointerEvent): void;
  onResizeKeyDown(event: KeyboardEvent): void;
}

export function Sidebar({
  collapsed,
  widthPx,
  isResizing,
  onToggleSidebar,
  onExpandSidebar,
  onResizePointerDown,
  onResizeKeyDown,
}: SidebarProps) {
  const { locale } = useLocale();
  const text = getDesktopShellMessages(locale);
  const { hasUser } = useAuth();
  const expanded = !collapsed;
  const width = expanded ? `${widthPx}px` : "var(--sidebar-collapsed-width)";
  return (
    <aside
      aria-label={text.navAria}
      data-collapsed={collapsed}
      data-resizing={isResizing}
      className="relative flex min-h-0 shrink-0 select-none flex-col"
      style={{ width }}
    >
      <div className="drag flex h-(--titlebar-height) shrink-0 items-center pr-2 pl-[calc(0.5rem+var(--window-controls-start))]">
        {expanded && (
          <ShellNavigationControls sidebarCollapsed={collapsed} onToggleSidebar={onToggleSidebar} />
        )}
      </div>
      <div className="min-h-0 flex-1 scroll-py-4 overflow-y-auto overflow-x-hidden pt-1 pl-2 pb-3 [mask:linear-gradient(#000_calc(100%-16px),transparent)]">
        {/* Leaves room for a scroll bar, which then moves no row when it comes. */}
        <div style={{ width: `calc(${width} - ${expanded ? 18 : 16}px)` }}>
          <nav>
            {getDesktopNavItems(locale).map(({ href, label, icon }) => (
              <NavLink key={href} to={href} title={label} className={sidebarEntryClasses(expanded)}>
                <SidebarEntryLabel icon={icon} label={label} expanded={expanded} />
              </NavLink>
            ))}
          </nav>
          {hasUser && <AgentRailActions expanded={expanded} onExpandSidebar={onExpandSidebar} />}
          {hasUser && expanded && (
            <FramePart name="chats">
              <AgentRailSessions />
            </FramePart>
          )}
        </div>
      </div>
      <AccountPanel expanded={expanded} />
      {expanded && (
        // biome-ignore lint/a11y/useSemanticElements: a separator that moves is no <hr>
        <div
          role="separator"
          tabIndex={0}
          aria-orientation="vertical"
          aria-label={text.railResizeAria}
          aria-valuenow={widthPx}
          aria-valuemin={SIDEBAR_WIDTH_MIN_PX}
          aria-valuemax={SIDEBAR_WIDTH_MAX_PX}
          onPointerDown={onResizePointerDown}
          onKeyDown={onResizeKeyDown}
          className={cn(
            "-right-1 absolute top-12 bottom-4 z-1 w-2 cursor-col-resize after:absolute after:inset-x-0.75 after:inset-y-0 after:rounded-full after:transition-colors hover:after:bg-ring",
            isResizing && "after:bg-ring",
          )}
        />
      )}
    </aside>
  );
}
