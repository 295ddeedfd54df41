import type { ComponentProps, MouseEvent } from "react";
import { resolveDesktopInAppPath } from "@/renderer/client/links/inAppPaths";
import { decodeOrKeep, isAbsoluteLocalFilesystemHref } from "@/renderer/client/links/localPaths";
import { WebLink } from "@/renderer/client/links/WebLink";
import type { ExtraProps } from "./components";

/** Scrolls to a place of the same text. The page's own address is a route and must not change. */
function showPlace(event: MouseEvent<HTMLAnchorElement>) {
  event.preventDefault();
  const place = decodeOrKeep(event.currentTarget.hash.slice(1));
  const text = event.currentTarget.closest("[data-markdown-text]");
  // Where HTML counts, the ids of a text have a prefix that keeps them apart from the page's own.
  const target = [`user-content-${place}`, place].map((id) => `#${CSS.escape(id)}`).join();
  text?.querySelector(target)?.scrollIntoView({ block: "center" });
}

/** Whether a link leads out of the client: to a page of the web or a file. */
export function isLinkOutside(href: string) {
  return !/^(?:#|\/(?!\/))/.test(href) || isAbsoluteLocalFilesystemHref(href);
}

/**
 * A link of a text. Pages of the web and files open outside the client; what begins with "#" is a
 * place of the same text or, with "#/", a screen. Without an address only the words remain.
 */
export function MarkdownLink({
  href,
  node: _,
  children,
  ...props
}: ComponentProps<"a"> & ExtraProps) {
  if (!href) return children;
  if (href.startsWith("/") && resolveDesktopInAppPath(href))
    return <WebLink href={href}>{children}</WebLink>;
  const outside = isLinkOutside(href) ? { target: "_blank", rel: "noreferrer" } : {};
  const isPlace = /^#(?!\/)/.test(href);
  return (
    <a href={href} {...outside} {...props} onClick={isPlace ? showPlace : undefined}>
      {children}
    </a>
  );
}
