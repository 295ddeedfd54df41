import { join } from "node:path";
import { readFileIfThere, replaceOwnFile } from "../../files";
import { desktop } from "../desktop";
import { parseJsonObject } from "../json";
import { failureText } from "../secrets";
import type { SessionKey } from "../sessionSlots";

/** What is kept of a file, to know it again. */
export interface KnownFile {
  ino: number;
  size: number;
  mtimeMs: number;
  checksum: number;
  isPlain: boolean;
}

type KnownFiles = Record<string, KnownFile | string>;

const MOST = 2000;

const getKnownFilesPath = () => join(desktop.userDataFolder, "zavik.desktop.knownFiles.json");

/** The latest come last. */
let knownFiles: Map<string, KnownFile | string> | undefined;

function readKnownFiles() {
  const stored = parseJsonObject(readFileIfThere(getKnownFilesPath()) ?? "") ?? {};
  return new Map(Object.entries(stored as KnownFiles));
}

function allKnownFiles() {
  knownFiles ??= readKnownFiles();
  return knownFiles;
}

const placeOf = (chat: SessionKey, path: string) => JSON.stringify([chat, path]);

/**
 * What a chat has last read or written in a place, on which it builds what it writes there next; or why it
 * can't.
 */
export const knownFile = (chat: SessionKey, path: string): KnownFile | string | undefined =>
  allKnownFiles().get(placeOf(chat, path));

export function rememberFile(chat: SessionKey, path: string, file: KnownFile | string): void {
  const all = allKnownFiles();
  const place = placeOf(chat, path);
  all.delete(place);
  all.set(place, file);
  const [oldest] = all.keys();
  if (oldest !== undefined && all.size > MOST) all.delete(oldest);
}

/** A chat that goes on tomorrow still takes a file for what it has read today, whatever its user does to it. */
export function storeKnownFiles(): void {
  if (!knownFiles) return;
  try {
    replaceOwnFile(getKnownFilesPath(), JSON.stringify(Object.fromEntries(knownFiles)));
  } catch (error) {
    console.warn("[local-executor] known files not stored", failureText(error));
  }
}
