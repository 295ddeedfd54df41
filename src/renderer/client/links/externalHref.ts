import { zavikConfig } from "@/bridge/serviceAddresses";

const ABSOLUTE = /^(https?:\/\/|mailto:|tel:)/;

/** The absolute address of a link whose target is a page of the web application. */
export function resolveDesktopExternalHref(href: string) {
  if (ABSOLUTE.test(href)) return href;
  const path = href.startsWith("/") ? href : `/${href}`;
  const base = `${zavikConfig.webBaseUrl}/`;
  // A text that makes no address, such as "//", leads to the front page.
  return URL.canParse(path, base) ? new URL(path, base).href : base;
}
