import type { AppLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";

interface DesktopNavItem {
  href: string;
  label: string;
  icon: "agent" | "feed" | "docs" | "plugins" | "settings";
  /** A few words on the section, for the title bar. */
  context: string;
}

function getDesktopAgentNavItem(locale: AppLocale): DesktopNavItem {
  const text = getDesktopShellMessages(locale);
  return { href: "/agent", label: text.navAgent, icon: "agent", context: text.navContextAgent };
}

function getDesktopSettingsNavItem(locale: AppLocale): DesktopNavItem {
  const text = getDesktopShellMessages(locale);
  return {
    href: "/settings",
    label: text.navSettings,
    icon: "settings",
    context: text.navContextSettings,
  };
}

/** The sections that the sidebar links to. */
export function getDesktopNavItems(locale: AppLocale): DesktopNavItem[] {
  const text = getDesktopShellMessages(locale);
  return [
    { href: "/feed", label: text.navFeed, icon: "feed", context: text.navContextFeed },
    { href: "/docs", label: text.navDocs, icon: "docs", context: text.navContextDocs },
    { href: "/plugins", label: text.navPlugins, icon: "plugins", context: text.navContextPlugins },
  ];
}

export function getDesktopShellSections(locale: AppLocale): DesktopNavItem[] {
  return [
    getDesktopAgentNavItem(locale),
    ...getDesktopNavItems(locale),
    getDesktopSettingsNavItem(locale),
  ];
}

/** The section that the path lies in; the longest match wins. */
export function resolveActiveNavItem(pathname: string, items: DesktopNavItem[]) {
  return items
    .filter(({ href }) => pathname === href || pathname.startsWith(`${href}/`))
    .reduce<DesktopNavItem | undefined>(
      (best, item) => (best && best.href.length >= item.href.length ? best : item),
      undefined,
    );
}

export function isAgentRoute(pathname: string) {
  return pathname === "/agent" || pathname.startsWith("/agent/");
}
