import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { BackLink } from "./BackLink";

/** The way from an item's page to the catalogue. */
export function BackToPlugins() {
  const text = getDesktopPagesMessages(useLocale().locale);
  return <BackLink to="/plugins">{text.pluginDetailBack}</BackLink>;
}
