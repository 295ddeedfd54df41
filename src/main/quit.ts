import { app, autoUpdater } from "electron";

let quitting = false;

/** While false, closing the main window only hides it. */
export const isQuitting = () => quitting;

/** Runs the steps once and before the first window closes, however the quit begins. */
export function beforeQuit(steps: () => void): void {
  const begin = () => {
    if (quitting) return;
    quitting = true;
    steps();
  };
  app.on("before-quit", begin);
  // These two close the windows before the application hears of a quit, if it ever does.
  autoUpdater.on("before-quit-for-update", begin);
  app.on("browser-window-created", (_event, window) => window.on("session-end", begin));
}
