import { lstat, realpath } from "node:fs/promises";
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from "node:path";

export function isInside(root: string, target: string): boolean {
  const path = relative(root, target);
  return path !== ".." && !path.startsWith(`..${sep}`) && !isAbsolute(path);
}

const isThere = (path: string) =>
  lstat(path).then(
    () => true,
    () => false,
  );

/** A path without links. What does not exist yet is taken from its nearest existing folder on. */
async function followLinks(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    // A link into nothing is there itself, and would lead whoever writes to it who knows where.
    if ((error as NodeJS.ErrnoException).code !== "ENOENT" || (await isThere(path))) throw error;
    return join(await followLinks(dirname(path)), basename(path));
  }
}

/**
 * Answers the real path of a target within a folder; neither ".." nor a link leads out of it.
 * Whoever goes on uses the answer, not the path that was asked about.
 */
export async function assertInsideRoot(rootPath: string, targetPath: string): Promise<string> {
  const [root, target] = [resolve(rootPath), resolve(targetPath)];
  if (isInside(root, target)) {
    const [realRoot, realTarget] = await Promise.all([realpath(root), followLinks(target)]);
    if (isInside(realRoot, realTarget)) {
      // A drive may be another computer's folder, and under that name Windows' shell works nowhere.
      const isDrive = process.platform === "win32";
      return isDrive ? join(root, relative(realRoot, realTarget)) : realTarget;
    }
  }
  throw new Error("Path escapes workspace root");
}
