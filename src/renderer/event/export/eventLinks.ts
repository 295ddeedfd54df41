import { zavikConfig } from "@/bridge/serviceAddresses";

const withoutSlashes = (slug: string) => slug.replace(/^\/+/, "");

/** The event's public address, to be handed on. */
export const eventShareUrl = (slug: string) =>
  `${zavikConfig.webBaseUrl}/events/${encodeURIComponent(withoutSlashes(slug))}`;

/** A related event in an export, which may have no address. */
export const eventLink = (title: string, slug: string) =>
  slug ? `[${title}](${zavikConfig.webBaseUrl}/events/${withoutSlashes(slug)})` : title;
