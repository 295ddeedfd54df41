import { app, Menu, nativeImage, screen, Tray } from "electron";
import icon from "../../../resources/icon.png?asset";
import { inLanguage } from "../language";
import { showMainWindow } from "./mainWindow";

let tray: Tray | undefined;

/** Windows keeps the hidden client in reach through an icon beside the clock. */
export function installTray(): void {
  if (process.platform !== "win32" || tray) return;
  // Windows blurs a picture of any size but its own.
  const width = Math.round(16 * screen.getPrimaryDisplay().scaleFactor);
  tray = new Tray(nativeImage.createFromPath(icon).resize({ width }));
  tray.setToolTip("Zavik Feed");
  tray.on("double-click", showMainWindow);
  installTrayMenu();
}

export function installTrayMenu(): void {
  tray?.setContextMenu(
    Menu.buildFromTemplate([
      { label: inLanguage("显示 Zavik Feed", "Show Zavik Feed"), click: showMainWindow },
      { type: "separator" },
      { label: inLanguage("彻底退出", "Quit"), click: () => app.quit() },
    ]),
  );
}
