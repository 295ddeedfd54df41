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
    if (!developmentServer) return relative(pageFile, fileURLToPath(address)) === "";
    const [page, own] = [new URL(address), new URL(developmentServer)];
    return page.origin === own.origin && page.pathname === own.pathname;
  } catch {
    return false;
  }
}
