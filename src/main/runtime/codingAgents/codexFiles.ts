import { isAbsolute, relative } from "node:path";
import { firstText, type JsonObject, objectOf, textOf } from "../json";

/** The files of a change as seen from the working folder, with what becomes of them. */
export function changedFiles({ changes }: JsonObject, folder: string): string[] {
  const shorten = (path: string) => {
    const inside = relative(folder, path);
    return inside.startsWith("..") || isAbsolute(inside) ? path : inside;
  };
  return (Array.isArray(changes) ? changes : []).map((change) => {
    const path = shorten(firstText(change, "path"));
    const kind = objectOf(objectOf(change).kind);
    if (kind.type === "delete") return `delete ${path}`;
    const newPath = textOf(kind.move_path);
    return newPath ? `${path} → ${shorten(newPath)}` : path;
  });
}
