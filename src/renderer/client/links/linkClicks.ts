import { resolveWorkspaceRootFromEventTarget } from "../chats/workspaceRoot";
import { resolveDesktopExternalHref } from "./externalHref";
import { resolveDesktopInAppPath } from "./inAppPaths";
import { isLikelyWebAppPath, resolveLocalFilesystemPath } from "./localPaths";

type Navigation = { kind: "local"; path: string } | { kind: "external"; url: string };

const NON_WEB_SCHEME = /^(mailto|tel|blob|data|javascript|about):/i;

/** Where a click on a link leads outside the client; null leaves the click to take its course. */
export function classifyAnchorNavigation(
  address: string | null,
  workspaceRoot: string | null,
): Navigation | null {
  const href = address?.trim();
  if (!href || href.startsWith("#") || NON_WEB_SCHEME.test(href)) return null;
  const path = resolveLocalFilesystemPath(href, workspaceRoot);
  if (path) return { kind: "local", path };
  if (isLikelyWebAppPath(href)) {
    return { kind: "external", url: resolveDesktopExternalHref(href) };
  }
  if (href.startsWith("//")) return { kind: "external", url: `https:${href}` };
  return /^https?:\/\//i.test(href) ? { kind: "external", url: href } : null;
}

function isPlainLeftClick(event: MouseEvent) {
  return event.button === 0 && !(event.metaKey || event.ctrlKey || event.shiftKey || event.altKey);
}

const pageOf = (address: string) => address.split(/[?#]/)[0];

/** Whether the link leads to the client's own page and to none of its screens. */
const loadsClientAnew = (link: Element) =>
  link instanceof HTMLAnchorElement &&
  link.getAttribute("href")?.startsWith("#") === false &&
  pageOf(link.href) === pageOf(location.href);

async function openLocalPath(path: string) {
  const openPath = window.api?.shell.openPath;
  if (!openPath) return console.warn("[desktop] shell.openPath unavailable", path);
  try {
    const result = await openPath(path);
    if (!result.ok) console.warn("[desktop] openPath failed", path, result.error);
  } catch (error) {
    console.warn("[desktop] openPath threw", path, error);
  }
}

/**
 * Takes clicks on links to files and to the web, wherever in the interface they stand, before the
 * screens see them: files open with the system, pages in its browser.
 */
export function installExternalLinkInterceptor() {
  function onClick(event: MouseEvent) {
    if (event.defaultPrevented || !(event.target instanceof Element)) return;
    const link = event.target.closest("a");
    if (link && loadsClientAnew(link)) return event.preventDefault();
    // Links of drawings may have their address under its old name.
    const address = link?.getAttribute("href") || link?.getAttribute("xlink:href");
    if (!link || !address) return;
    // Scripts in links never run, whichever way the link is pressed. The browser overlooks blanks
    // and control characters in the scheme.
    if (/^javascript:/i.test(address.replace(/[\s\p{Cc}]/gu, ""))) return event.preventDefault();
    if (!isPlainLeftClick(event)) return;
    // Some texts lead on to the client's own screens by themselves.
    if (link.closest("[data-leads-in-app]") && resolveDesktopInAppPath(address)) return;

    const root = resolveWorkspaceRootFromEventTarget(link);
    const navigation = classifyAnchorNavigation(address, root);
    if (!navigation) return;
    event.preventDefault();
    event.stopPropagation();
    if (navigation.kind === "local") void openLocalPath(navigation.path);
    else window.open(navigation.url, "_blank", "noopener");
  }

  document.addEventListener("click", onClick, { capture: true });
  return () => document.removeEventListener("click", onClick, { capture: true });
}
