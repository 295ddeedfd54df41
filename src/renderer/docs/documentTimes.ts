import type { AppLocale } from "@/renderer/i18n/locale";
import { formatLocalTime } from "@/renderer/kit/dates";

/** "8月21日" or "Aug 21". */
export const formatDocumentDay = (time: string, locale: AppLocale) =>
  formatLocalTime(time, locale, { month: "short", day: "numeric" });

export const formatDocumentTime = (time: string, locale: AppLocale) =>
  formatLocalTime(time, locale, {
    year: "numeric",
    month: "short",
    day: "numeric",
    hour: "2-digit",
    minute: "2-digit",
  });
