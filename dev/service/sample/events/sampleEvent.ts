import type { TimelineEvent } from "../../store/events";

/** An event as the sample data writes it down: what is left out has its usual value. */
export interface SampleEvent
  extends Partial<Omit<TimelineEvent, "id" | "slug" | "organizationId" | "platformTypeSlug">> {
  /** The newest event is number 1. */
  n: number;
  slug: string | null;
  type: string | null;
  title: string;
  body: string;
}

/** The time so many hours after the start of the service; before it when negative. */
export type TimeFromNow = (hours: number) => string;

export const DAY = 24;

export function image(name: string, alt: string): string {
  return `![${alt}](/api/chat/attachments/${name}/file)`;
}
