import { realpathSync } from "node:fs";
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from "node:path";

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

/** A path as the user is asked about it: from the working folder on, and where links lead. */
export function shownPath(folder: string, path: string): string {
  const target = resolve(folder, path);
  const real = fromFolder(realPathOf(folder), realPathOf(target));
  const names = [...new Set([fromFolder(folder, target), real])].join(" → ");
  // One name with a line break would look like two.
  return names.replaceAll("\n", "<U+000A>");
}
