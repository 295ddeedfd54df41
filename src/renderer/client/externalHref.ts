import { trimTrailingSlash } from "./config";

const ABSOLUTE = /^(https?:\/\/|mailto:|tel:)/;

/** The absolute address of a link whose target is a page of the web application. */
export function resolveDesktopExternalHref(href: string, webBaseUrl: string) {
  if (ABSOLUTE.test(href)) return href;
  const path = href.startsWith("/") ? href : `/${href}`;
  return new URL(path, `${trimTrailingSlash(webBaseUrl)}/`).href;
}
