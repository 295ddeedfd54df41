import { firstText, type JsonObject, objectOf, textOf } from "../json";
import { isThere, shownPath } from "../shownPath";

const changesOf = ({ changes }: JsonObject) =>
  Array.isArray(changes) ? changes.map(objectOf) : [];

function nameOf(change: JsonObject, folder: string): string {
  const path = firstText(change, "path");
  const kind = objectOf(change.kind);
  const shown = shownPath(folder, path);
  if (kind.type === "delete") return `删除 / Delete: ${shown}`;
  const newPath = kind.type === "add" ? path : textOf(kind.move_path);
  if (!newPath) return shown;
  const written = `${isThere(folder, newPath) ? "替换 / Replace: " : ""}${shownPath(folder, newPath)}`;
  return newPath === path ? written : `${shown} → ${written}`;
}

/** The files of a change with what becomes of each: in its name, and in the lines that change. */
export function changedFiles(item: JsonObject, folder: string): Record<string, string> {
  const files = changesOf(item).map((change) => [
    nameOf(change, folder),
    firstText(change, "diff"),
  ]);
  return Object.fromEntries(files);
}

/** Codex runs a patch among other commands as one of them, and tells nothing of its files. */
export const deletesFilesByPatch = (command: string): boolean =>
  command.includes("*** Delete File: ");

export const deletesFiles = (item: JsonObject): boolean =>
  changesOf(item).some(({ kind }) => objectOf(kind).type === "delete");
