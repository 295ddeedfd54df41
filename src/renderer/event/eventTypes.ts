import type { DesktopEventDetail } from "./desktopEvent";

/** The page of the web application that describes a type of events. */
export function adminEventTypeDetailHref({ slug }: NonNullable<DesktopEventDetail["type"]>) {
  return `/admin/event-types/${encodeURIComponent(slug)}`;
}

export const projectTimelineHref = ({ slug }: { slug: string }) =>
  `/projects/${encodeURIComponent(slug)}/timeline`;
