import { existsSync, realpathSync } from "node:fs";
import { basename, dirname, isAbsolute, join, relative, resolve, sep, win32 } from "node:path";
import { inOneLine } from "@/bridge/approvals";
import { isOnAnotherComputer } from "../files";

/** An agent names another computer than that of its folder, and nobody has let it go there yet. */
export const isElsewhere = (folder: string, path: string) =>
  isOnAnotherComputer(path) && win32.parse(path).root !== win32.parse(folder).root;

/** Whether there is a file already, as far as one may look. */
export const isThere = (folder: string, path: string): boolean =>
  !isElsewhere(folder, path) && existsSync(resolve(folder, path));

/** A path without links, as far as it exists. */
function realPathOf(path: string): string {
  try {
    return realpathSync(path);
  } catch {
    return path === dirname(path) ? path : join(realPathOf(dirname(path)), basename(path));
  }
}

function fromFolder(folder: string, path: string) {
  const inside = relative(folder, path);
  const leadsOut = inside === ".." || inside.startsWith(`..${sep}`) || isAbsolute(inside);
  return leadsOut ? path : inside || ".";
}

/** Stands between a path and where a link leads. */
export const LEADS_TO = " → ";

/** A path as the user is asked about it: from the working folder on, and where links lead. */
export function shownPath(folder: string, path: string): string {
  const target = resolve(folder, path);
  const real = isElsewhere(folder, path)
    ? target
    : fromFolder(realPathOf(folder), realPathOf(target));
  const names = [...new Set([fromFolder(folder, target), real])].join(LEADS_TO);
  return inOneLine(names);
}
