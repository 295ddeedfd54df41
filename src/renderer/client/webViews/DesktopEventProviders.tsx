import { type ReactNode, useEffect } from "react";
import type { AppLocale } from "@/renderer/i18n/locale";
import { LocaleProvider } from "@/renderer/i18n/webLocale";
import { useAuth } from "../session/auth";
import { publishDesktopWebSession } from "./webSession";

/** Stands around the views shared with the web application: they read session and language here. */
export function DesktopEventProviders(props: { locale: AppLocale; children: ReactNode }) {
  const { isSignedIn, loading, profile } = useAuth();
  useEffect(
    () => publishDesktopWebSession(isSignedIn, loading, profile),
    [isSignedIn, loading, profile],
  );
  return <LocaleProvider {...props} />;
}
