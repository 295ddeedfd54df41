import { session, type WebContents } from "electron";
import { isAllowedDetailUrl } from "./detailWindows";
import { getMainWindow } from "./mainWindow";

const harmless = ["clipboard-sanitized-write", "fullscreen"];

const mayUse = (page: WebContents, permission: string) =>
  page === getMainWindow()?.webContents ||
  isAllowedDetailUrl(page.getURL()) ||
  harmless.includes(permission);

/**
 * Every page gets what it asks for unless somebody objects. A link in a detail window can lead to
 * any site, and that site is not to listen, watch or look up where the user is.
 */
export function limitPermissions(): void {
  const { defaultSession } = session;
  defaultSession.setPermissionRequestHandler((page, permission, answer) =>
    answer(mayUse(page, permission)),
  );
  defaultSession.setPermissionCheckHandler((page, permission) => !page || mayUse(page, permission));
}
