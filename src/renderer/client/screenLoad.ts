import { useEffect } from "react";
import { useLocation } from "react-router";
import { useHasUnsavedText } from "@/renderer/kit/leaving";
import { DesktopHttpError } from "./http";
import { useLoaded, useRenewed } from "./loading";

const DESKTOP_REFRESH_EVENT = "zavik-desktop-refresh";

/** Asks the open screen to load again what it is about. */
export const refreshScreen = () => void window.dispatchEvent(new Event(DESKTOP_REFRESH_EVENT));

/**
 * What the screen of an address is about. It is loaded again whenever something has happened to it,
 * the user comes back to the window, or a link or a notice leads once more to where they are.
 */
export function useScreenLoad<Value>(address: string, request: () => Promise<Value>, query = "") {
  const { key, pathname } = useLocation();
  const loaded = useRenewed(useLoaded(address, request, `${query} ${key}`, pathname));
  const { value, error, loading, reload } = loaded;
  useEffect(() => {
    const renew = () => void reload();
    window.addEventListener(DESKTOP_REFRESH_EVENT, renew);
    return () => window.removeEventListener(DESKTOP_REFRESH_EVENT, renew);
  }, [reload]);
  const hasUnsavedText = useHasUnsavedText();
  const isMissing = error instanceof DesktopHttpError && error.status === 404;
  return {
    ...loaded,
    // A reload that fails takes nothing away and is tried again with the next one.
    error: value === undefined ? error : undefined,
    /** There is none any more. What somebody is writing there stays theirs to copy. */
    isGone: isMissing && !(value !== undefined && (loading || hasUnsavedText)),
  };
}
