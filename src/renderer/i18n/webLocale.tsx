import { createContext, type ReactNode, useContext } from "react";
import { type AppLocale, DEFAULT_LOCALE } from "./locale";

// Views that the client shares with the web application read their language here. A screen that
// draws them hands on its own; where none does, they are Chinese.
const LocaleContext = createContext<AppLocale>(DEFAULT_LOCALE);

export function LocaleProvider({ locale, children }: { locale: AppLocale; children: ReactNode }) {
  return <LocaleContext value={locale}>{children}</LocaleContext>;
}

export function useLocale() {
  return useContext(LocaleContext);
}
