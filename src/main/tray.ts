import { app, Menu, Tray } from "electron";
import icon from "../../resources/icon.png?asset";
import { showMainWindow } from "./mainWindow";

let tray: Tray | undefined;

/** Windows keeps the hidden client in reach through an icon beside the clock. */
export function installTray(): void {
  if (process.platform !== "win32" || tray) return;
  tray = new Tray(icon);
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
