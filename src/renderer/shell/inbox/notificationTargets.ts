import type { NavigateFunction } from "react-router";
import { zavikConfig } from "@/renderer/client/config";
import { openOnWebSite } from "@/renderer/client/links/webSite";

/** The client's own screen for what a notification is about; null when it has none. */
export function desktopPathFromHref(href: string) {
  if (!URL.canParse(href, zavikConfig.webBaseUrl)) return null;
  const { pathname } = new URL(href, zavikConfig.webBaseUrl);
  if (pathname === "/docs" || pathname.startsWith("/docs/")) return "/docs";
  return /^\/(feed|settings|agent(\/.*)?)$/.test(pathname) ? pathname : null;
}

export function isOnNotificationTarget(pathname: string, href: string) {
  const target = desktopPathFromHref(href);
  return pathname === target || (target === "/docs" && pathname.startsWith("/docs/"));
}

/** Shows it on the client's own screen, else in a window of its own. */
export async function openNotificationTarget(href: string, navigate: NavigateFunction) {
  const path = desktopPathFromHref(href);
  if (path) {
    await navigate(path);
    return;
  }
  await openOnWebSite(href);
}
