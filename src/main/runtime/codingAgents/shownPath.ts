import { realpathSync } from "node:fs";
import { basename, dirname, isAbsolute, join, relative, resolve } from "node:path";

/** A path without links, as far as it exists. */
function realPathOf(path: string): string {
  try {
    return realpathSync(path);
  } catch {
    return path === dirname(path) ? path : join(realPathOf(dirname(path)), basename(path));
  }
}

/** A file as the user is asked about it: from the working folder on, and where links lead. */
export function shownPath(folder: string, path: string): string {
  const seenFromFolder = (target: string) => {
    const inside = relative(folder, target);
    return inside.startsWith("..") || isAbsolute(inside) ? target : inside;
  };
  const target = resolve(folder, path);
  const places = new Set([target, realPathOf(target)].map(seenFromFolder));
  return [...places].join(" → ");
}
