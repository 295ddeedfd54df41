import { ArrowLeft, ArrowRight, PanelLeft } from "lucide-react";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { IconButton } from "@/renderer/kit/IconButton";
import { useAppHistory } from "./history";
import { SIDEBAR_TOGGLE_ID } from "./sidebarState";

interface ShellNavigationControlsProps {
  sidebarCollapsed: boolean;
  onToggleSidebar(): void;
}

export function ShellNavigationControls({
  sidebarCollapsed,
  onToggleSidebar,
}: ShellNavigationControlsProps) {
  const text = getDesktopShellMessages(useLocale().locale);
  const { canGoBack, canGoForward, goBack, goForward } = useAppHistory();
  return (
    <div role="toolbar" aria-label={text.titleWindowNavAria} className="flex gap-0.5">
      <IconButton
        id={SIDEBAR_TOGGLE_ID}
        label={sidebarCollapsed ? text.titleExpandSidebar : text.titleCollapseSidebar}
        aria-pressed={!sidebarCollapsed}
        onClick={onToggleSidebar}
      >
        <PanelLeft aria-hidden />
      </IconButton>
      <IconButton label={text.titleBack} disabled={!canGoBack} onClick={goBack}>
        <ArrowLeft aria-hidden />
      </IconButton>
      <IconButton label={text.titleForward} disabled={!canGoForward} onClick={goForward}>
        <ArrowRight aria-hidden />
      </IconButton>
    </div>
  );
}
