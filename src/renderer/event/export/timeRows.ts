import type { DesktopEventDetail } from "../desktopEvent";

type Times = Pick<DesktopEventDetail, "eventDate" | "publishedAt" | "lastUpdatedAt">;

interface TimeRow {
  label: "occurredAt" | "publishedAt" | "lastUpdated";
  /** Null for an event that is not published yet. */
  time: string | null;
}

const minuteOf = (time: string) => {
  const minute = Math.floor(Date.parse(time) / 60_000);
  return Number.isNaN(minute) ? time : minute;
};

/** The times of an event that say something new, each to the minute. */
export function buildEventDetailTimeRows({ eventDate, publishedAt, lastUpdatedAt }: Times) {
  const rows: TimeRow[] = [{ label: "occurredAt", time: eventDate }];
  const add = (label: TimeRow["label"], time: string) => {
    const isNew = rows.every((row) => row.time === null || minuteOf(row.time) !== minuteOf(time));
    if (isNew) rows.push({ label, time });
  };
  if (publishedAt) add("publishedAt", publishedAt);
  else rows.push({ label: "publishedAt", time: null });
  add("lastUpdated", lastUpdatedAt);
  return rows;
}
