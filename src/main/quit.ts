import { app, autoUpdater } from "electron";

let quitting = false;
let unsavedText = false;

/** While false, closing the main window only hides it. */
export const isQuitting = () => quitting;

export const hasUnsavedText = () => unsavedText;

export function setUnsavedText(unsaved: boolean): void {
  unsavedText = unsaved;
}

interface QuitDuties {
  /** Run once for a quit and before the first window closes, however it begins. */
  steps(): void;
  /** Has the user asked, since the page holds unsaved text. */
  hold(): void;
  /** Closes the other windows, as far as their pages let them go; null when there are none. */
  closeOthers(): Promise<boolean> | null;
}

/**
 * Whatever may keep the client open is asked before the main window goes. Only an update's install
 * cannot be put off; it has asked before.
 */
export function beforeQuit({ steps, hold, closeOthers }: QuitDuties): void {
  const begin = () => {
    if (quitting) return;
    quitting = true;
    steps();
  };
  app.on("before-quit", (event) => {
    if (quitting) return;
    if (unsavedText) {
      event.preventDefault();
      hold();
      return;
    }
    const othersClosed = closeOthers();
    if (!othersClosed) return begin();
    event.preventDefault();
    void othersClosed.then((closed) => closed && app.quit());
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
