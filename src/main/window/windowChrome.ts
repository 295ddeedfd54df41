import type { BrowserWindow, BrowserWindowConstructorOptions } from "electron";
import { nextZoomLevel, type ZoomAction, zoomShortcutAction } from "./zoom";

type ChromeTheme = "light" | "dark";

const TRAFFIC_LIGHT_BASE = { x: 16, y: 12 };
const TITLEBAR_OVERLAY_HEIGHT_BASE = 40;

const windowBackground = { light: "#fafafa", dark: "#232228" };
const titleBarSymbol = { light: "#8e8e8e", dark: "#a1a1aa" };

let resolvedChromeTheme: ChromeTheme = "light";

const trafficLightPositionForZoom = (zoom: number) => ({
  x: Math.round(TRAFFIC_LIGHT_BASE.x * zoom),
  y: Math.round(TRAFFIC_LIGHT_BASE.y * zoom),
});

const titleBarOverlayForZoom = (zoom: number) => ({
  color: "#00000000",
  symbolColor: titleBarSymbol[resolvedChromeTheme],
  height: Math.max(1, Math.round(TITLEBAR_OVERLAY_HEIGHT_BASE * zoom)),
});

/**
 * How a window is created whose page reaches up to its top edge: the system's buttons stand
 * within the page (macOS) or are drawn over it.
 */
export function titleBarInPage(theme: ChromeTheme): BrowserWindowConstructorOptions {
  resolvedChromeTheme = theme;
  return {
    backgroundColor: windowBackground[theme],
    ...(process.platform === "darwin"
      ? { titleBarStyle: "hiddenInset", trafficLightPosition: trafficLightPositionForZoom(1) }
      : { titleBarStyle: "hidden", titleBarOverlay: titleBarOverlayForZoom(1) }),
  };
}

/** Brings the native parts of a window in line with the zoom of its page and with the theme. */
function syncWindowChromeToZoom(window: BrowserWindow) {
  if (window.isDestroyed()) return;
  const factor = window.webContents.getZoomFactor();
  const zoom = Number.isFinite(factor) && factor > 0 ? factor : 1;

  if (process.platform === "darwin") {
    window.setWindowButtonPosition(trafficLightPositionForZoom(zoom));
  } else {
    try {
      window.setTitleBarOverlay(titleBarOverlayForZoom(zoom));
    } catch {
      // Detail windows have an ordinary title bar.
    }
  }
  window.setBackgroundColor(windowBackground[resolvedChromeTheme]);
  const script = `document.documentElement.style.setProperty("--shell-zoom-factor", "${zoom}")`;
  // The page may be gone before the script arrives.
  window.webContents.executeJavaScript(script).catch(() => {});
}

export function applyZoomAction(window: BrowserWindow, action: ZoomAction): void {
  const { webContents } = window;
  webContents.setZoomLevel(nextZoomLevel(webContents.getZoomLevel(), action));
  syncWindowChromeToZoom(window);
}

export function installWindowZoomChrome(window: BrowserWindow): void {
  const sync = () => syncWindowChromeToZoom(window);
  window.webContents.on("before-input-event", (event, input) => {
    const action = zoomShortcutAction(input);
    if (!action) return;
    event.preventDefault();
    applyZoomAction(window, action);
  });
  // The wheel only asks for it.
  window.webContents.on("zoom-changed", (_event, action) => applyZoomAction(window, action));
  // A new page knows nothing of the zoom.
  window.webContents.on("did-finish-load", sync);
  sync();
}

/** Follows the theme that the page of a window shows. */
export function setWindowAppearance(theme: unknown, window: BrowserWindow | null): void {
  if (theme !== "light" && theme !== "dark") return;
  resolvedChromeTheme = theme;
  if (window) syncWindowChromeToZoom(window);
}
