import { BrowserWindow, type BrowserWindowConstructorOptions, dialog, screen } from "electron";
import icon from "../../../resources/icon.png?asset";
import { inLanguage } from "../language";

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

/** Electron leaves a page that did not open, or has crashed, white. */
export async function offerReload(window: BrowserWindow, reason: string) {
  const { response } = await dialog.showMessageBox(window, {
    type: "warning",
    message: inLanguage(
      "页面无法显示，要重新载入吗？",
      "This page cannot be shown. Load it again?",
    ),
    detail: reason,
    buttons: [inLanguage("重新载入", "Reload"), inLanguage("关闭", "Close")],
    cancelId: 1,
  });
  if (window.isDestroyed()) return;
  if (response === 0) window.webContents.reload();
  else window.close();
}
