import { join, relative } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import { is } from "@electron-toolkit/utils";

const pageFile = join(__dirname, "../renderer/index.html");
const developmentServer = is.dev ? process.env.ELECTRON_RENDERER_URL : undefined;

/** The address of the interface. */
export const clientPageUrl = developmentServer ?? pathToFileURL(pageFile).href;

/** Whether an address is the interface's own, at whatever route. */
export function isClientPage(address: string): boolean {
  try {
    return developmentServer
      ? new URL(address).origin === new URL(developmentServer).origin
      : relative(pageFile, fileURLToPath(address)) === "";
  } catch {
    return false;
  }
}
