import { randomUUID } from "node:crypto";
import { join } from "node:path";
import { readFileIfThere, replaceOwnFile } from "./files";

export const DESKTOP_CLIENT_DEVICE_ID_FILENAME = "zavik-client-device-id";

/** The id by which the service knows this installation, the same for every sign-in. */
export function readOrCreateDesktopClientDeviceId(userDataFolder: string): string {
  const path = join(userDataFolder, DESKTOP_CLIENT_DEVICE_ID_FILENAME);
  const known = readFileIfThere(path)?.trim();
  if (known) return known;
  const created = `electron-${randomUUID()}`;
  try {
    replaceOwnFile(path, created);
  } catch (error) {
    // On a full disk the next sign-in gets another one, but nobody is kept from signing in.
    console.warn("[auth] id of this installation not stored", error);
  }
  return created;
}
