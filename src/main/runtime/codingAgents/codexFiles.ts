import { firstText, type JsonObject, objectOf, textOf } from "../json";
import { shownPath } from "../shownPath";

/** The files of a change with what becomes of each: in its name, and in the lines that change. */
export function changedFiles({ changes }: JsonObject, folder: string): Record<string, string> {
  const files = (Array.isArray(changes) ? changes : []).map((change) => {
    const path = shownPath(folder, firstText(change, "path"));
    const kind = objectOf(objectOf(change).kind);
    const newPath = textOf(kind.move_path);
    const moved = newPath ? `${path} → ${shownPath(folder, newPath)}` : path;
    return [kind.type === "delete" ? `delete ${path}` : moved, firstText(change, "diff")];
  });
  return Object.fromEntries(files);
}
