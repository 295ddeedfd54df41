import { zavikConfig } from "@/renderer/client/config";

const withoutSlashes = (slug: string) => slug.replace(/^\/+/, "");

/** The event's public address, to be handed on. */
export const eventShareUrl = (slug: string) =>
  `${zavikConfig.webBaseUrl}/events/${encodeURIComponent(withoutSlashes(slug))}`;

/** The address of a related event in an export. */
export const eventUrl = (slug: string) =>
  `${zavikConfig.webBaseUrl}/events/${withoutSlashes(slug)}`;
