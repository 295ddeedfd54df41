/** A schedule as most people think of it. Only its frequency tells which of the others count. */
export interface CronPreset {
  frequency: "minutely" | "hourly" | "daily" | "weekly" | "monthly";
  minute: number;
  hour: number;
  dayOfMonth: number;
  /** 0 is Sunday. */
  daysOfWeek: number[];
}

export const DEFAULT_CRON_PRESET: CronPreset = {
  frequency: "daily",
  minute: 0,
  hour: 9,
  dayOfMonth: 1,
  daysOfWeek: [1],
};

export const CRON_WEEKDAY_LABELS = ["日", "一", "二", "三", "四", "五", "六"];

const clampInt = (value: number, lowest: number, highest: number) =>
  Math.min(Math.max(value, lowest), highest);

/** The number that a text spells, if it is one whole number within the bounds. */
function parseExactInt(text: string, lowest: number, highest: number) {
  const value = /^\d+$/.test(text) ? Number(text) : Number.NaN;
  return value >= lowest && value <= highest ? value : null;
}

const inOrder = (days: number[]) => [...new Set(days)].sort((a, b) => a - b);

/** The days in a list such as "1-5,7"; null for anything else. */
function parseDaysOfWeekField(field: string) {
  const days: number[] = [];
  for (const part of field.split(",")) {
    const ends = part.split("-").map((token) => parseExactInt(token, 0, 7));
    const [start, end = start] = ends;
    if (typeof start !== "number" || typeof end !== "number") return null;
    if (ends.length > 2 || start > end) return null;
    // Sunday is both the first day and the last.
    for (let day = start; day <= end; day++) days.push(day % 7);
  }
  return inOrder(days);
}

function formatDaysOfWeekField(days: number[]) {
  return inOrder(days.map((day) => clampInt(day, 0, 6))).join(",") || "1";
}

export function buildCronFromPreset(preset: CronPreset) {
  const minute = clampInt(preset.minute, 0, 59);
  const hour = clampInt(preset.hour, 0, 23);
  switch (preset.frequency) {
    case "minutely":
      return "* * * * *";
    case "hourly":
      return `${minute} * * * *`;
    case "weekly":
      return `${minute} ${hour} * * ${formatDaysOfWeekField(preset.daysOfWeek)}`;
    case "monthly":
      return `${minute} ${hour} ${clampInt(preset.dayOfMonth, 1, 31)} * *`;
    default:
      return `${minute} ${hour} * * *`;
  }
}

/** What an expression says of its preset; null for one that no preset makes. */
function readPreset(expression: string): Partial<CronPreset> | null {
  const fields = expression.trim().split(/\s+/);
  const [minuteField = "", hourField = "", monthDay = "", month, weekDay = ""] = fields;
  if (fields.length !== 5 || month !== "*") return null;
  const isEveryDay = monthDay === "*" && weekDay === "*";
  if (minuteField === "*" && hourField === "*" && isEveryDay) return { frequency: "minutely" };

  const minute = parseExactInt(minuteField, 0, 59);
  if (minute === null) return null;
  if (hourField === "*" && isEveryDay) return { frequency: "hourly", minute };

  const hour = parseExactInt(hourField, 0, 23);
  if (hour === null) return null;
  if (isEveryDay) return { frequency: "daily", minute, hour };

  if (monthDay === "*") {
    const daysOfWeek = parseDaysOfWeekField(weekDay);
    return daysOfWeek && { frequency: "weekly", minute, hour, daysOfWeek };
  }
  const dayOfMonth = parseExactInt(monthDay, 1, 31);
  if (dayOfMonth === null || weekDay !== "*") return null;
  return { frequency: "monthly", minute, hour, dayOfMonth };
}

/** Null for an expression that somebody has written for a purpose of their own. */
export function parseCronPreset(expression: string): CronPreset | null {
  const preset = readPreset(expression);
  return preset && { ...DEFAULT_CRON_PRESET, ...preset };
}

/** A day more or less; the last one stays. */
export function toggleDayOfWeek(days: number[], day: number) {
  const others = days.filter((each) => each !== day);
  return others.length < days.length && others.length > 0 ? others : [...others, day];
}

const twoDigits = (value: number) => String(value).padStart(2, "0");
const formatClock = (hour: number, minute: number) => `${twoDigits(hour)}:${twoDigits(minute)}`;

export function describeCronPreset(preset: CronPreset) {
  const { frequency, minute, hour, dayOfMonth, daysOfWeek } = preset;
  const clock = formatClock(hour, minute);
  switch (frequency) {
    case "minutely":
      return "每分钟";
    case "hourly":
      return `每小时的第 ${twoDigits(minute)} 分钟`;
    case "weekly":
      return `每周${daysOfWeek.map((day) => CRON_WEEKDAY_LABELS[day] ?? day).join("、")} ${clock}`;
    case "monthly":
      return `每月 ${dayOfMonth} 日 ${clock}`;
    default:
      return `每天 ${clock}`;
  }
}
