import { ArrowLeft } from "lucide-react";
import { Link } from "react-router";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";

/** The way from an item's page to the catalogue. */
export function BackToPlugins() {
  return (
    <Link
      to="/plugins"
      className="flex w-fit items-center gap-1.5 rounded-sm text-muted-foreground hover:text-foreground"
    >
      <ArrowLeft aria-hidden className="size-3.5" />
      {getDesktopPagesMessages(useLocale().locale).pluginDetailBack}
    </Link>
  );
}
