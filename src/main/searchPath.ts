import { access, constants } from "node:fs/promises";
import { delimiter, resolve } from "node:path";

/** What package managers install on Windows is a batch file. */
const endings = process.platform === "win32" ? [".exe", ".cmd"] : [""];

const isExecutable = (path: string) =>
  access(path, constants.X_OK).then(
    () => true,
    () => false,
  );

/** The full path of an installed program, or null. */
export async function resolveBinaryInPath(
  command: string,
  pathList = process.env.PATH ?? "",
): Promise<string | null> {
  for (const folder of pathList.split(delimiter).filter(Boolean)) {
    for (const ending of endings) {
      const path = resolve(folder, command + ending);
      if (await isExecutable(path)) return path;
    }
  }
  return null;
}
