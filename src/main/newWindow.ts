import { BrowserWindow, type BrowserWindowConstructorOptions } from "electron";
import icon from "../../resources/icon.png?asset";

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
  if (process.platform === "linux") window.webContents.once("did-finish-load", appear);
  window.webContents.once("did-fail-load", appear);
  return window;
}
