import { app, autoUpdater } from "electron";

let quitting = false;
let unsavedText = false;

/** While false, closing the main window only hides it. */
export const isQuitting = () => quitting;

export function setUnsavedText(unsaved: boolean): void {
  unsavedText = unsaved;
}

/**
 * Runs the steps once for a quit and before the first window closes, however it begins. While the
 * page holds unsaved text, a quit is put off and `hold` has the user asked; an update's install,
 * which cannot be put off, has asked before.
 */
export function beforeQuit(steps: () => void, hold: () => void): void {
  const begin = () => {
    if (quitting) return;
    quitting = true;
    steps();
  };
  app.on("before-quit", (event) => {
    if (quitting || !unsavedText) return begin();
    event.preventDefault();
    hold();
  });
  // These two close the windows before the application hears of a quit, if it ever does.
  autoUpdater.on("before-quit-for-update", begin);
  app.on("browser-window-created", (_event, window) => {
    window.on("session-end", begin);
    window.webContents.on("will-prevent-unload", (event) =>
      // A later listener may still let the page go. One that stays ends the quit.
      queueMicrotask(() => {
        if (!event.defaultPrevented) quitting = false;
      }),
    );
  });
}
