import { Monitor, Moon, Sun } from "lucide-react";
import type { AppLocale } from "@/renderer/i18n/locale";
import { getSiteUi } from "@/renderer/i18n/site";
import type { ThemePreference } from "@/renderer/kit/theme";

export const themeIcons = { system: Monitor, light: Sun, dark: Moon };

export function getThemeChoices(locale: AppLocale) {
  const text = getSiteUi(locale);
  const labels: [ThemePreference, string][] = [
    ["system", text.themeSystem],
    ["light", text.themeLight],
    ["dark", text.themeDark],
  ];
  return labels.map(([value, label]) => ({ value, label, icon: themeIcons[value] }));
}

/** Each language is named in its own words. */
export function getLocaleChoices(locale: AppLocale): { value: AppLocale; label: string }[] {
  const text = getSiteUi(locale);
  return [
    { value: "zh", label: text.localeZh },
    { value: "en", label: text.localeEn },
  ];
}
