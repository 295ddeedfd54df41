import type { ComponentProps, MouseEvent } from "react";
import type { ExtraProps } from "react-markdown";
import { isAbsoluteLocalFilesystemHref } from "@/renderer/client/links/localPaths";

/** Scrolls to a place of the same text. The page's own address is a route and must not change. */
function showPlace(event: MouseEvent<HTMLAnchorElement>) {
  event.preventDefault();
  const place = decodeURIComponent(event.currentTarget.hash.slice(1));
  const text = event.currentTarget.closest("[data-markdown-text]");
  text?.querySelector(`#${CSS.escape(place)}`)?.scrollIntoView({ block: "nearest" });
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
  const isInternal = /^(?:#|\/(?!\/))/.test(href) && !isAbsoluteLocalFilesystemHref(href);
  const outside = isInternal ? {} : { target: "_blank", rel: "noreferrer" };
  const isPlace = /^#(?!\/)/.test(href);
  return (
    <a href={href} {...outside} {...props} onClick={isPlace ? showPlace : undefined}>
      {children}
    </a>
  );
}
