import { fileURLToPath } from "node:url";
import { shell } from "electron";
import { openPath } from "./openPath";

const schemesOfTheSystem = ["http:", "https:", "mailto:", "tel:"];
const loopbackHosts = ["localhost", "127.0.0.1", "[::1]"];
const localFolder = /^\/(Users|home|private|Volumes|tmp|var|opt)\//i;

/**
 * The local file that an address stands for. A link to `/home/ann/plan.md` on a page that a
 * development server delivers turns into an address of that server.
 */
function localPathOf(address: string): string | null {
  try {
    if (address.startsWith("file:")) return fileURLToPath(address);
    const { hostname, pathname } = new URL(address);
    const local = loopbackHosts.includes(hostname) && localFolder.test(pathname);
    return local ? decodeURIComponent(pathname) : null;
  } catch {
    return null;
  }
}

/** Whether an address is one of the web, mail or telephone. */
export const isAddressForTheSystem = (address: string): boolean =>
  URL.canParse(address) && schemesOfTheSystem.includes(new URL(address).protocol);

/** Opens such an address with the program that the system has for it. */
export async function openExternalLink(address: string): Promise<void> {
  if (isAddressForTheSystem(address)) {
    // The system tells the user itself when it has no program for the address.
    await shell.openExternal(address).catch(() => {});
  }
}

/** Hands an address that the client's own page does not show to the system. */
export async function openLink(address: string): Promise<void> {
  const path = localPathOf(address);
  if (path) await openPath(path);
  else await openExternalLink(address);
}
