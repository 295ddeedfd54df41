import type { AppLocale } from "@/renderer/i18n/locale";
import { getSiteUi } from "@/renderer/i18n/site";

/** A step on the way to a page. The page itself, the last one, has no address. */
interface Breadcrumb {
  label: string;
  href?: string;
}

const SECTIONS = [
  ["/", "overview"],
  ["/agent", "agent"],
  ["/meeting-recordings", "recordings"],
  ["/images", "images"],
  ["/swipe", "swipe"],
  ["/feed", "feed"],
  ["/docs", "docs"],
  ["/resources", "resources"],
  ["/org", "members"],
  ["/start", "start"],
  ["/admin", "admin"],
] as const;

/** The sections of the web application. */
export function getNavigation(locale: AppLocale) {
  const labels = getSiteUi(locale).nav;
  return SECTIONS.map(([href, name]) => ({ href, label: labels[name] }));
}

export function navSectionCrumb(href: string, locale: AppLocale): Breadcrumb | undefined {
  return getNavigation(locale).find((section) => section.href === href);
}

/** The way to a page inside a section; a page that is called like its section stands alone. */
export function twoLevelShellBreadcrumbs(section: Breadcrumb, currentLabel: string): Breadcrumb[] {
  const current = { label: currentLabel };
  return section.label === currentLabel ? [current] : [section, current];
}
