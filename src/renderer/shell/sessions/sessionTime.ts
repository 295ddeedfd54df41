const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;

/** The shortest label that tells how long ago a chat has changed: "5m", "3h", "12d", "3/7". */
export function formatDesktopSessionRelativeTime(updatedAt: string, now = Date.now()) {
  const changed = Date.parse(updatedAt);
  if (Number.isNaN(changed)) return "";
  const elapsed = now - changed;
  if (elapsed < MINUTE_MS) return "刚刚";
  if (elapsed < HOUR_MS) return `${Math.floor(elapsed / MINUTE_MS)}m`;
  if (elapsed < DAY_MS) return `${Math.floor(elapsed / HOUR_MS)}h`;
  if (elapsed < 30 * DAY_MS) return `${Math.floor(elapsed / DAY_MS)}d`;
  const date = new Date(changed);
  return `${date.getMonth() + 1}/${date.getDate()}`;
}
