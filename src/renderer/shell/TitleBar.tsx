import { useLocation } from "react-router";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { getDesktopShellSections, resolveActiveNavItem } from "./navigation";
import { ShellNavigationControls } from "./ShellNavigationControls";

interface TitleBarProps {
  sidebarCollapsed: boolean;
  onToggleSidebar(): void;
}

export function TitleBar({ sidebarCollapsed, onToggleSidebar }: TitleBarProps) {
  const { locale } = useLocale();
  const { pathname } = useLocation();
  const section = resolveActiveNavItem(pathname, getDesktopShellSections(locale));
  return (
    <header className="drag flex h-(--titlebar-height) shrink-0 items-center gap-0.5">
      <div className="flex min-w-0 flex-1 items-center gap-2 pl-4 text-muted-foreground">
        {sidebarCollapsed && (
          <ShellNavigationControls
            sidebarCollapsed={sidebarCollapsed}
            onToggleSidebar={onToggleSidebar}
          />
        )}
        <b className="shrink-0 font-medium text-soft-foreground">
          {section?.label ?? getDesktopShellMessages(locale).titleWorkspaceFallback}
        </b>
        {section && (
          <>
            <span aria-hidden className="text-faint">
              /
            </span>
            <span className="truncate">{section.context}</span>
          </>
        )}
      </div>
      {/* Room for the window buttons, which the host draws over the page. */}
      <div aria-hidden className="w-[calc(var(--window-controls-end)-var(--sheet-gap))] shrink-0" />
    </header>
  );
}
