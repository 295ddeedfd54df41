import { isAbsolute, join, relative } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import { is } from "@electron-toolkit/utils";

// Both from where the build puts the host, in `out/main`.
const pageFile = join(__dirname, "../renderer/index.html");
const clientFolder = join(__dirname, "../..");
const developmentServer = is.dev ? process.env.ELECTRON_RENDERER_URL : undefined;

/** The way from a path to the file that an address names; null when it names none. */
function pathBelow(path: string, address: string) {
  try {
    return relative(path, fileURLToPath(address));
  } catch {
    return null;
  }
}

/** The address of the interface. */
export const clientPageUrl = developmentServer ?? pathToFileURL(pageFile).href;

/** Whether an address is the interface's own, at whatever route. */
export function isClientPage(address: string): boolean {
  if (!developmentServer) return pathBelow(pageFile, address) === "";
  if (!URL.canParse(address)) return false;
  const [page, own] = [new URL(address), new URL(developmentServer)];
  return page.origin === own.origin && page.pathname === own.pathname;
}

/**
 * Whether an address is the interface's own or a file of the client. A link in a text that names a
 * file without its folder becomes such an address.
 */
export function isClientFile(address: string): boolean {
  const path = pathBelow(clientFolder, address);
  const isBelow = path !== null && !path.startsWith("..") && !isAbsolute(path);
  return isBelow || isClientPage(address);
}
