import { useCallback, useEffect, useMemo, useRef } from "react";
import { useNavigate } from "react-router";
import { resolveDesktopInAppPath } from "./inAppPaths";

/** Asks the screen on display to load its record again. */
export const DESKTOP_REFRESH_EVENT = "zavik-desktop-refresh";

interface NavigationOptions {
  /** False keeps the scroll position. */
  scroll?: boolean;
}

/** Navigation for screens that name the paths of the web application. */
export function useRouter() {
  const navigate = useNavigate();
  return useMemo(() => {
    function go(href: string, replace: boolean, options?: NavigationOptions) {
      void navigate(resolveDesktopInAppPath(href) ?? href, {
        replace,
        preventScrollReset: options?.scroll === false,
      });
    }
    return {
      push: (href: string, options?: NavigationOptions) => go(href, false, options),
      replace: (href: string, options?: NavigationOptions) => go(href, true, options),
      back: () => void navigate(-1),
      forward: () => void navigate(1),
      refresh: () => void window.dispatchEvent(new Event(DESKTOP_REFRESH_EVENT)),
    };
  }, [navigate]);
}

/** Leads on when a screen's work has ended, unless the user has left the screen meanwhile. */
export function useOnward() {
  const { push } = useRouter();
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return useCallback(
    (href: string) => {
      if (isShown.current) push(href);
    },
    [push],
  );
}
