import type { KeyboardEvent, PointerEvent } from "react";
import { NavLink } from "react-router";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { cn } from "@/renderer/kit/classes";
import { AccountPanel } from "./AccountPanel";
import { NavIcon } from "./NavIcon";
import { getDesktopNavItems } from "./navigation";
import { ShellNavigationControls } from "./ShellNavigationControls";
import { SIDEBAR_WIDTH_MAX_PX, SIDEBAR_WIDTH_MIN_PX } from "./sidebarState";

interface SidebarProps {
  collapsed: boolean;
  widthPx: number;
  isResizing: boolean;
  onToggleSidebar(): void;
  onResizePointerDown(event: PointerEvent): void;
  onResizeKeyDown(event: KeyboardEvent): void;
}

export const sidebarRow =
  "flex h-7.5 w-full items-center gap-2 rounded-md px-2 text-left text-soft-foreground hover:bg-foreground/4 [&>svg]:text-muted-foreground";
const activeRow =
  "aria-[current=page]:bg-foreground/7.5 aria-[current=page]:font-medium aria-[current=page]:text-foreground aria-[current=page]:[&>svg]:text-foreground";

export function Sidebar({
  collapsed,
  widthPx,
  isResizing,
  onToggleSidebar,
  onResizePointerDown,
  onResizeKeyDown,
}: SidebarProps) {
  const { locale } = useLocale();
  const text = getDesktopShellMessages(locale);
  return (
    <aside
      aria-label={text.navAria}
      data-collapsed={collapsed}
      data-resizing={isResizing}
      className="relative flex min-h-0 shrink-0 flex-col"
      style={{ width: collapsed ? "var(--sidebar-collapsed-width)" : widthPx }}
    >
      <div className="drag flex h-(--titlebar-height) shrink-0 items-center pr-2 pl-[calc(0.5rem+var(--window-controls-start))]">
        {!collapsed && (
          <ShellNavigationControls sidebarCollapsed={collapsed} onToggleSidebar={onToggleSidebar} />
        )}
      </div>
      <div className="min-h-0 flex-1 overflow-y-auto px-2 pt-1 pb-3">
        <nav>
          {getDesktopNavItems(locale).map(({ href, label, icon }) => (
            <NavLink
              key={href}
              to={href}
              title={label}
              className={cn(sidebarRow, activeRow, collapsed && "justify-center")}
            >
              <NavIcon icon={icon} />
              <span className={collapsed ? "sr-only" : "truncate"}>{label}</span>
            </NavLink>
          ))}
        </nav>
      </div>
      <AccountPanel expanded={!collapsed} />
      {!collapsed && (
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
          className="-right-[3px] absolute top-12 bottom-4 w-1.5 cursor-col-resize rounded-full hover:bg-ring/50"
        />
      )}
    </aside>
  );
}
