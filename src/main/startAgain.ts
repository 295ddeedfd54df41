import { spawn } from "node:child_process";
import { app } from "electron";

/** Has the client come again once this one has ended. */
export function startAgain(): void {
  const { APPIMAGE } = process.env;
  // In development it may name the editor in whose terminal the client was started.
  if (!app.isPackaged || !APPIMAGE) {
    app.relaunch();
    return;
  }
  // An AppImage has to mount itself, which nothing may do that Electron starts. This shell waits for
  // the end of its input, which ends with the client.
  const wait = ["-c", 'read -r _; exec "$0" </dev/null', APPIMAGE];
  spawn("sh", wait, { detached: true, stdio: ["pipe", "ignore", "ignore"] }).unref();
}
