import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from "react";
import { readStored, writeStored } from "./storage";

export type ThemePreference = "system" | "light" | "dark";
type ResolvedTheme = "light" | "dark";

const DEFAULT_THEME_PREFERENCE: ThemePreference = "system";
const THEME_STORAGE_KEY = "zavik.desktop.themePreference";

function isThemePreference(value: unknown): value is ThemePreference {
  return value === "system" || value === "light" || value === "dark";
}

export function readStoredThemePreference(): ThemePreference {
  const parse = (text: string) => (isThemePreference(text) ? text : undefined);
  return readStored(THEME_STORAGE_KEY, parse) ?? DEFAULT_THEME_PREFERENCE;
}

function writeStoredThemePreference(preference: ThemePreference) {
  writeStored(THEME_STORAGE_KEY, preference);
}

const systemDark = () => matchMedia("(prefers-color-scheme: dark)");
const themeOf = ({ matches }: { matches: boolean }): ResolvedTheme => (matches ? "dark" : "light");

function getSystemResolvedTheme() {
  return themeOf(systemDark());
}

function resolveTheme(preference: ThemePreference): ResolvedTheme {
  return preference === "system" ? getSystemResolvedTheme() : preference;
}

/** Dresses the page, and tells the host, which colours the window's own parts. */
function applyResolvedTheme(theme: ResolvedTheme) {
  const root = document.documentElement;
  // All at once: controls would fade from one theme to the other, each at its own pace.
  root.toggleAttribute("data-changes-theme", true);
  root.dataset.theme = theme;
  root.style.colorScheme = theme;
  root.classList.toggle("dark", theme === "dark");
  root.getBoundingClientRect();
  root.toggleAttribute("data-changes-theme", false);
  window.api?.setWindowAppearance(theme);
}

export function applyThemePreference(preference: ThemePreference) {
  const theme = resolveTheme(preference);
  applyResolvedTheme(theme);
  return theme;
}

function subscribeSystemTheme(onChange: (theme: ResolvedTheme) => void) {
  const query = systemDark();
  const tell = () => onChange(themeOf(query));
  query.addEventListener("change", tell);
  return () => query.removeEventListener("change", tell);
}

interface ThemeValue {
  preference: ThemePreference;
  resolved: ResolvedTheme;
  setPreference(preference: ThemePreference): void;
}

const ThemeContext = createContext<ThemeValue | null>(null);

export function ThemeProvider({ children }: { children: ReactNode }) {
  const [preference, setPreference] = useState(readStoredThemePreference);
  const [resolved, setResolved] = useState(() => resolveTheme(preference));

  useEffect(() => {
    setResolved(applyThemePreference(preference));
    if (preference !== "system") return;
    return subscribeSystemTheme((theme) => {
      applyResolvedTheme(theme);
      setResolved(theme);
    });
  }, [preference]);

  const value = useMemo(() => {
    function choose(next: ThemePreference) {
      writeStoredThemePreference(next);
      setPreference(next);
    }
    return { preference, resolved, setPreference: choose };
  }, [preference, resolved]);
  return <ThemeContext value={value}>{children}</ThemeContext>;
}

export function useTheme() {
  const value = useContext(ThemeContext);
  if (!value) throw new Error("useTheme must be used within ThemeProvider");
  return value;
}
