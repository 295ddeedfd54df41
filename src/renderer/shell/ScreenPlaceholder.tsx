import { useLocation } from "react-router";
import { useLocale } from "@/renderer/i18n/locale";
import { WorkspacePage } from "@/renderer/kit/WorkspacePage";
import { getDesktopShellSections, resolveActiveNavItem } from "./navigation";

/** Holds the place of a section whose screen is still to be built. */
export function ScreenPlaceholder() {
  const { locale } = useLocale();
  const section = resolveActiveNavItem(useLocation().pathname, getDesktopShellSections(locale));
  return (
    <WorkspacePage>
      <header>
        <h1 className="text-page">{section?.label}</h1>
        <p className="text-muted-foreground">{section?.context}</p>
      </header>
    </WorkspacePage>
  );
}
