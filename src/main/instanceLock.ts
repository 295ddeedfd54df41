import { accessSync, constants } from "node:fs";
import { app } from "electron";

function isWritable(folder: string): boolean {
  try {
    accessSync(folder, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

/**
 * Answers whether this is the only client with its data; otherwise the other one shows itself. On Linux
 * it is found by a socket in the temporary folder. Many systems empty that at night, and a second client
 * beside the first can store nothing that is written in it. The user's folder for sockets lasts.
 */
export function takeInstanceLock(): boolean {
  const { TMPDIR, XDG_RUNTIME_DIR } = process.env;
  const isLasting = process.platform === "linux" && XDG_RUNTIME_DIR && isWritable(XDG_RUNTIME_DIR);
  if (isLasting) process.env.TMPDIR = XDG_RUNTIME_DIR;
  const isFirst = app.requestSingleInstanceLock();
  if (TMPDIR) process.env.TMPDIR = TMPDIR;
  else delete process.env.TMPDIR;
  return isFirst;
}
