import { existsSync } from "node:fs";
import { dirname, join } from "node:path";

/** A folder and all above it. */
export const foldersFrom = (folder: string): string[] =>
  folder === dirname(folder) ? [folder] : [folder, ...foldersFrom(dirname(folder))];

/** The same up to the repository's own; undefined for a folder in no repository. */
export function repositoryFolders(folder: string): string[] | undefined {
  const folders = foldersFrom(folder);
  const root = folders.findIndex((each) => existsSync(join(each, ".git")));
  return root < 0 ? undefined : folders.slice(0, root + 1);
}
