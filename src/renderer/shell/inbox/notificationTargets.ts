import type { NavigateFunction } from "react-router";
import { zavikConfig } from "@/bridge/serviceAddresses";
import { resolveDesktopInAppPath } from "@/renderer/client/links/inAppPaths";
import { openOnWebSite } from "@/renderer/client/links/webSite";

/** An href is a path of the web application, or the whole address of one of its pages. */
const pageOf = (href: string) => URL.parse(href, zavikConfig.webBaseUrl);

/** The client's own screen for what a notification is about; null when it has none. */
export function desktopPathFromHref(href: string) {
  const page = pageOf(href);
  return page && resolveDesktopInAppPath(page.pathname + page.search + page.hash);
}

export function isOnNotificationTarget(pathname: string, href: string) {
  const target = desktopPathFromHref(href);
  return target !== null && pageOf(target)?.pathname === pathname;
}

/** Where the user has gone. The router draws that screen some time later. */
export const pathnameNow = () => window.location.hash.slice(1).split(/[?#]/)[0] ?? "";

/** Shows it on the client's own screen, else in a window of its own. */
export async function openNotificationTarget(href: string, navigate: NavigateFunction) {
  const path = desktopPathFromHref(href);
  if (path) {
    // Whoever is there already comes back in one step.
    await navigate(path, { replace: isOnNotificationTarget(pathnameNow(), href) });
    return;
  }
  await openOnWebSite(href);
}
