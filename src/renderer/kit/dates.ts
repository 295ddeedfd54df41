import { type AppLocale, DEFAULT_LOCALE, intlLocaleForApp } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";

/** Anything that names a point in time, as the service sends it: maybe missing, maybe broken. */
export type TimeValue = string | number | Date | null | undefined;

/** Events read the same on every computer of a team. */
const APP_DISPLAY_TIMEZONE = "Asia/Shanghai";
const NO_TIME = "—";

function timeOf(value: TimeValue) {
  return value === null || value === undefined || value === "" ? NaN : new Date(value).getTime();
}

const formats = new Map<string, Intl.DateTimeFormat>();

// Making a format costs far more than using it, and lists use the same one for every row.
function dateTimeFormat(locale: AppLocale, options: Intl.DateTimeFormatOptions) {
  const key = locale + JSON.stringify(options);
  const format = formats.get(key) ?? new Intl.DateTimeFormat(intlLocaleForApp(locale), options);
  formats.set(key, format);
  return format;
}

/**
 * A time as this computer's clock shows it. A missing time is an empty text; a text that is no
 * time stays as it is.
 */
export function formatLocalTime(
  value: TimeValue,
  locale: AppLocale,
  options: Intl.DateTimeFormatOptions,
) {
  const time = timeOf(value);
  return Number.isNaN(time) ? String(value ?? "") : dateTimeFormat(locale, options).format(time);
}

function formatDisplayTime(
  value: TimeValue,
  locale: AppLocale,
  options: Intl.DateTimeFormatOptions,
) {
  const time = timeOf(value);
  if (Number.isNaN(time)) return NO_TIME;
  return dateTimeFormat(locale, { ...options, timeZone: APP_DISPLAY_TIMEZONE }).format(time);
}

/** "2025年3月5日" or "Mar 5, 2025". */
export function formatDateLabel(value: TimeValue, locale = DEFAULT_LOCALE) {
  return formatDisplayTime(value, locale, { year: "numeric", month: "short", day: "numeric" });
}

/** The date and "14:05:09". */
export function formatDateTimeLabel(value: TimeValue, locale = DEFAULT_LOCALE) {
  if (Number.isNaN(timeOf(value))) return NO_TIME;
  const time = formatDisplayTime(value, locale, {
    hour: "2-digit",
    minute: "2-digit",
    second: "2-digit",
    hourCycle: "h23",
  });
  return `${formatDateLabel(value, locale)} ${time}`;
}

/** "3/5" and "14:05". */
export function formatTimelineDateTimePartsCompact(value: TimeValue, locale = DEFAULT_LOCALE) {
  return {
    date: formatDisplayTime(value, locale, { month: "numeric", day: "numeric" }),
    time: formatDisplayTime(value, locale, {
      hour: "2-digit",
      minute: "2-digit",
      hourCycle: "h23",
    }),
  };
}

/** "3/5 14:05". */
export function formatTimelineCompactDateTimeLabel(value: TimeValue, locale = DEFAULT_LOCALE) {
  if (Number.isNaN(timeOf(value))) return NO_TIME;
  const { date, time } = formatTimelineDateTimePartsCompact(value, locale);
  return `${date} ${time}`;
}

const CHINESE_UNITS = { m: "分钟", h: "小时", d: "天" };

/** A duration of a minute or so and more in one whole unit; days begin at `hourLimit` hours. */
function inWholeUnits(seconds: number, hourLimit: number) {
  const minutes = Math.max(Math.floor(seconds / 60), 1);
  if (minutes < 60) return { count: minutes, unit: "m" } as const;
  const hours = Math.floor(minutes / 60);
  if (hours < hourLimit) return { count: hours, unit: "h" } as const;
  return { count: Math.floor(hours / 24), unit: "d" } as const;
}

/** An age of so many days tells less than the date. */
const LONGEST_AGE_DAYS = 30;

/** The age of a time; null for one that lies ahead, too far back, or nowhere. */
export function formatTimelineRelativeAgo(
  value: TimeValue,
  now = Date.now(),
  locale = DEFAULT_LOCALE,
) {
  const seconds = Math.floor((now - timeOf(value)) / 1000);
  if (Number.isNaN(seconds) || seconds < 0) return null;
  if (seconds < 45) return locale === "en" ? "just now" : "刚刚";
  const { count, unit } = inWholeUnits(seconds, 24);
  if (unit === "d" && count >= LONGEST_AGE_DAYS) return null;
  return locale === "en" ? `${count}${unit} ago` : `${count}${CHINESE_UNITS[unit]}前`;
}

/** The age, or the compact date and time where there is none to tell. */
export function formatTimelineMobileStatusTime(
  value: TimeValue,
  now = Date.now(),
  locale = DEFAULT_LOCALE,
) {
  return (
    formatTimelineRelativeAgo(value, now, locale) ??
    formatTimelineCompactDateTimeLabel(value, locale)
  );
}

export function formatDeadlineCountdownShort(
  deadline: TimeValue,
  now = Date.now(),
  locale = DEFAULT_LOCALE,
) {
  const remaining = timeOf(deadline) - now;
  if (Number.isNaN(remaining)) return NO_TIME;
  const isAhead = remaining > 0;
  const seconds = Math.floor(Math.abs(remaining) / 1000);
  if (seconds < 45) {
    if (locale === "en") return isAhead ? "due now" : "just passed";
    return isAhead ? "即将到期" : "刚过期";
  }
  const { count, unit } = inWholeUnits(seconds, 48);
  if (locale === "en") return isAhead ? `in ${count}${unit}` : `${count}${unit} overdue`;
  return `${isAhead ? "剩" : "逾期"} ${count} ${CHINESE_UNITS[unit]}`;
}

/** The time of a feed card or a notification. */
export function formatFeedRelativeTime(value: string, locale = DEFAULT_LOCALE) {
  const seconds = Math.floor((Date.now() - timeOf(value)) / 1000);
  if (Number.isNaN(seconds)) return value;
  const t = getDesktopPagesMessages(locale);
  if (seconds < 60) return t.relativeJustNow;
  const { count, unit } = inWholeUnits(seconds, 24);
  if (unit === "d" && count >= 7) {
    return formatLocalTime(value, locale, { month: "numeric", day: "numeric" });
  }
  const template = { m: t.relativeMinutes, h: t.relativeHours, d: t.relativeDays }[unit];
  return formatDesktopPagesMessage(template, { n: count });
}
