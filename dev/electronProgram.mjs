import { existsSync } from "node:fs";
import { fileURLToPath } from "node:url";

const standIn = fileURLToPath(new URL("electron", import.meta.url));
// Electron's package writes this file once its program is there.
const downloaded = new URL("../node_modules/electron/path.txt", import.meta.url);

export const hasDisplay =
  process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

/** The settings under which `electron`, electron-vite and Playwright start the right program. */
export function electronSettings() {
  if (hasDisplay && existsSync(downloaded)) return {};
  return {
    ELECTRON_OVERRIDE_DIST_PATH: standIn,
    ELECTRON_EXEC_PATH: `${standIn}/electron`,
  };
}
