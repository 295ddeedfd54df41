import { formatLocalTime } from "@/renderer/kit/dates";

const CLUSTER_GAP_MS = 5 * 60_000;

/** A message that comes on another day than the one before it, or long after it, says so. */
export function isDesktopAgentTimeClusterBreak(previous?: string, current?: string) {
  const before = new Date(previous ?? "");
  const now = new Date(current ?? "");
  const gap = now.getTime() - before.getTime();
  if (Number.isNaN(gap)) return false;
  return gap >= CLUSTER_GAP_MS || now.toDateString() !== before.toDateString();
}

/** As short as it can be: "09:05", "05/03 09:05" or "2024/05/03 09:05", in both languages. */
export function formatDesktopAgentMessageTimestamp(createdAt?: string) {
  const time = new Date(createdAt ?? "");
  if (Number.isNaN(time.getTime())) return "";
  const now = new Date();
  const isToday = time.toDateString() === now.toDateString();
  const isThisYear = time.getFullYear() === now.getFullYear();
  return formatLocalTime(time, "zh", {
    year: isThisYear ? undefined : "numeric",
    month: isToday ? undefined : "2-digit",
    day: isToday ? undefined : "2-digit",
    hour: "2-digit",
    minute: "2-digit",
    hourCycle: "h23",
  });
}

/**
 * When each message of a conversation was written. One that brings no time of its own keeps the
 * moment at which it was first asked for.
 */
export function createMessageTimes() {
  const times = new Map<string, string>();
  return (messageId: string, createdAt?: string) => {
    const time = createdAt?.trim() ? createdAt : (times.get(messageId) ?? new Date().toISOString());
    times.set(messageId, time);
    return time;
  };
}
