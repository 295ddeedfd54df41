import { BrowserWindow, type BrowserWindowConstructorOptions, screen } from "electron";
import icon from "../../../resources/icon.png?asset";

/** Makes a window that appears once it has something to show, and later only when it is asked to. */
export function newWindow(options: BrowserWindowConstructorOptions): BrowserWindow {
  const window = new BrowserWindow({
    show: false,
    autoHideMenuBar: true,
    title: "Zavik Feed",
    ...(process.platform === "linux" && { icon }),
    ...options,
    webPreferences: { sandbox: true, spellcheck: false, ...options.webPreferences },
  });
  let hasAppeared = false;
  const appear = () => {
    if (!hasAppeared) window.show();
    hasAppeared = true;
  };
  window.once("ready-to-show", appear);
  // On Wayland, a hidden window may never be ready.
  window.webContents.once("did-finish-load", appear);
  window.webContents.once("did-fail-load", appear);
  return window;
}

/** Brings a window to its user, wherever it was left. */
export function bringForward(window: BrowserWindow): void {
  if (window.isMinimized()) window.restore();
  if (!isOnScreen(window)) window.center();
  window.show();
  window.focus();
}

/** The screen on which a window was hidden may have been unplugged since. */
function isOnScreen(window: BrowserWindow) {
  const bounds = window.getBounds();
  const { x, y, width, height } = screen.getDisplayMatching(bounds).workArea;
  const isBeside = bounds.x >= x + width || bounds.x + bounds.width <= x;
  const isAboveOrBelow = bounds.y >= y + height || bounds.y + bounds.height <= y;
  return !isBeside && !isAboveOrBelow;
}
