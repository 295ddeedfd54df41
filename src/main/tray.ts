import { app, Menu, nativeImage, screen, Tray } from "electron";
import icon from "../../resources/icon.png?asset";
import { showMainWindow } from "./mainWindow";

let tray: Tray | undefined;

/** Windows keeps the hidden client in reach through an icon beside the clock. */
export function installTray(): void {
  if (process.platform !== "win32" || tray) return;
  // Windows blurs a picture of any size but its own.
  const width = Math.round(16 * screen.getPrimaryDisplay().scaleFactor);
  tray = new Tray(nativeImage.createFromPath(icon).resize({ width }));
  tray.setToolTip("Zavik Feed");
  tray.setContextMenu(
    Menu.buildFromTemplate([
      { label: "显示 Zavik Feed", click: showMainWindow },
      { type: "separator" },
      { label: "彻底退出", click: () => app.quit() },
    ]),
  );
  tray.on("double-click", showMainWindow);
}
