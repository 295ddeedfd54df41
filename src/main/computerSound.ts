import { desktopCapturer, session } from "electron";
import { getMainWindow } from "./window/mainWindow";

/**
 * Lets the meeting recorder hear what the computer plays. The sound comes only together with a
 * picture of the screen, which the recorder throws away; nobody is asked, and no other page gets
 * either. Windows alone can do this.
 */
export function registerMeetingRecordingDisplayMediaHandler(): void {
  if (process.platform !== "win32") return;
  session.defaultSession.setDisplayMediaRequestHandler(async ({ frame }, answer) => {
    const isClient = frame !== null && frame === getMainWindow()?.webContents.mainFrame;
    const screens = isClient ? await listScreens() : [];
    answer(screens[0] ? { video: screens[0], audio: "loopback" } : null);
  });
}

const listScreens = () =>
  desktopCapturer
    .getSources({ types: ["screen"], thumbnailSize: { width: 1, height: 1 } })
    .catch(() => []);
