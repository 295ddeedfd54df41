import { join } from "node:path";
import { app, type BrowserWindow, nativeTheme } from "electron";
import { openLink } from "../links";
import { isQuitting, setUnsavedText } from "../quit";
import { clientPageUrl, isClientFile, isClientPage } from "./clientPage";
import { bringForward, newWindow, offerReload } from "./newWindow";
import { titleBarInPage } from "./windowChrome";

/** A page that crashes again so soon is loaded anew only when the user wants it. */
const REPEATED_CRASH_MS = 10_000;

let mainWindow: BrowserWindow | null = null;

/** The main window, or null before it is created and after it is gone. */
export const getMainWindow = () => mainWindow;

export function createWindow(): void {
  const window = newWindow({
    width: 960,
    height: 720,
    ...titleBarInPage(nativeTheme.shouldUseDarkColors ? "dark" : "light"),
    webPreferences: { preload: join(__dirname, "../preload/preload.js") },
  });
  mainWindow = window;

  window.on("close", (event) => {
    if (isQuitting()) return;
    event.preventDefault();
    if (process.platform === "darwin" && window.isFullScreen()) {
      // A hidden window would leave its full screen behind, empty.
      window.once("leave-full-screen", () => window.hide());
      window.setFullScreen(false);
    } else window.hide();
  });
  window.on("closed", () => {
    mainWindow = null;
  });

  const { webContents } = window;
  // What was typed in a page goes with it.
  webContents.on("did-navigate", () => setUnsavedText(false));
  let lastCrash = Number.NEGATIVE_INFINITY;
  webContents.on("render-process-gone", (_event, { reason }) => {
    setUnsavedText(false);
    const isRepeated = performance.now() - lastCrash < REPEATED_CRASH_MS;
    lastCrash = performance.now();
    if (isQuitting()) return;
    if (!isRepeated) webContents.reload();
    else if (window.isVisible()) void offerReload(window, reason);
  });
  webContents.setWindowOpenHandler(({ url }) => {
    if (!isClientFile(url)) void openLink(url);
    return { action: "deny" };
  });
  webContents.on("will-navigate", (event) => {
    if (isClientPage(event.url)) return;
    event.preventDefault();
    // A file that was dropped on the window is no wish to open it.
    if (!event.url.startsWith("file:")) void openLink(event.url);
  });
  window.loadURL(clientPageUrl);
}

/** Calls back whenever the main window begins with a page anew. */
export function onNewPage(begin: () => void): void {
  app.on("browser-window-created", (_event, window) => {
    window.webContents.on("did-navigate", () => {
      if (window === mainWindow) begin();
    });
  });
}

export function showMainWindow(): void {
  if (!mainWindow) {
    createWindow();
    return;
  }
  if (mainWindow.webContents.isCrashed()) mainWindow.webContents.reload();
  bringForward(mainWindow);
}
