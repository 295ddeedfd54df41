import { createContext, type ReactNode, useContext, useMemo } from "react";
import { readStored, writeStored } from "@/renderer/kit/storage";
import { createStore } from "@/renderer/kit/store";

/** Simplified Chinese or English. */
export type AppLocale = "zh" | "en";

export const DEFAULT_LOCALE: AppLocale = "zh";
const LOCALE_STORAGE_KEY = "zavik.desktop.locale";

function isAppLocale(value: unknown): value is AppLocale {
  return value === "zh" || value === "en";
}

export function readStoredLocale(): AppLocale {
  const stored = readStored(LOCALE_STORAGE_KEY, (text) => (isAppLocale(text) ? text : undefined));
  return stored ?? DEFAULT_LOCALE;
}

function writeStoredLocale(locale: AppLocale) {
  writeStored(LOCALE_STORAGE_KEY, locale);
}

function htmlLangAttribute(locale: AppLocale) {
  return locale === "en" ? "en" : "zh-CN";
}

export function applyDocumentLocale(locale: AppLocale) {
  document.documentElement.lang = htmlLangAttribute(locale);
  window.api?.setLanguage(locale);
}

/** The language tag in which dates and numbers are formatted. */
export function intlLocaleForApp(locale: AppLocale) {
  return locale === "en" ? "en-US" : "zh-CN";
}

const currentLocale = createStore(readStoredLocale());

function setLocale(locale: AppLocale) {
  currentLocale.set(locale);
  writeStoredLocale(locale);
  applyDocumentLocale(locale);
}

interface LocaleValue {
  locale: AppLocale;
  setLocale(locale: AppLocale): void;
}

const LocaleContext = createContext<LocaleValue | null>(null);

export function LocaleProvider({ children }: { children: ReactNode }) {
  const locale = currentLocale.use();
  const value = useMemo(() => ({ locale, setLocale }), [locale]);
  return <LocaleContext value={value}>{children}</LocaleContext>;
}

export function useLocale() {
  const value = useContext(LocaleContext);
  if (!value) throw new Error("useLocale must be used within LocaleProvider");
  return value;
}
