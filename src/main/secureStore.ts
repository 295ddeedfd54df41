import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { app, safeStorage } from "electron";
import { readFileIfThere, replaceOwnFile } from "./files";

const STORE_FILE = "secure-tokens.json";

/** The signed-in session; everything else in the store outlives a sign-out. */
const AUTH_STORE_KEYS = [
  "zavik.desktop.accessToken",
  "zavik.desktop.refreshToken",
  "zavik.desktop.organizationId",
  "zavik.desktop.expiresAt",
  "zavik.desktop.sessionId",
];

/** `plain` stands in files of earlier releases and is never written. */
interface Entry {
  enc?: string;
  plain?: string;
}

/**
 * Values that are not in the file: the disk did not take them, or the system could not encrypt them,
 * and then they are never written anywhere.
 */
const runOnlyValues = new Map<string, string>();

const storePath = () => join(app.getPath("userData"), STORE_FILE);

/** Chromium asks for a keyring only on desktops that it knows. All but KDE's answer in the same way. */
export function lookForKeyring(): void {
  const isKde = process.env.XDG_CURRENT_DESKTOP?.includes("KDE");
  if (process.platform !== "linux" || isKde || app.commandLine.hasSwitch("password-store")) return;
  app.commandLine.appendSwitch("password-store", "gnome-libsecret");
}

/** Without a keyring, Linux encrypts with a password that everybody knows. */
const canEncrypt = () =>
  safeStorage.isEncryptionAvailable() &&
  !(process.platform === "linux" && safeStorage.getSelectedStorageBackend() === "basic_text");

function readEntries(): Map<string, Entry | null> {
  const text = readFileIfThere(storePath());
  if (text === null) return new Map();
  try {
    return new Map(Object.entries(JSON.parse(text)));
  } catch {
    console.warn(`[secure-store] ${STORE_FILE} is not JSON and counts as empty`);
    return new Map();
  }
}

const textOf = (entries: Map<string, Entry | null>) => JSON.stringify(Object.fromEntries(entries));

function decryptValue(key: string, { enc, plain }: Entry): string | null {
  if (!enc) return plain ?? null;
  if (!canEncrypt()) {
    console.warn(`[secure-store] ${key} cannot be decrypted: the system offers no encryption`);
    return null;
  }
  try {
    return safeStorage.decryptString(Buffer.from(enc, "base64"));
  } catch (error) {
    console.warn(`[secure-store] ${key} cannot be decrypted:`, error);
    return null;
  }
}

export function secureStoreGet(key: string): string | null {
  const runOnly = runOnlyValues.get(key);
  if (runOnly !== undefined) return runOnly;
  const entry = readEntries().get(key);
  return entry ? decryptValue(key, entry) : null;
}

export function secureStoreSet(key: string, value: string): void {
  if (typeof value !== "string" || !value) {
    throw new Error(`secureStoreSet: invalid value for key ${key}`);
  }
  if (canEncrypt()) {
    const enc = safeStorage.encryptString(value).toString("base64");
    try {
      replaceOwnFile(storePath(), textOf(readEntries().set(key, { enc })));
      runOnlyValues.delete(key);
    } catch (error) {
      // On a full disk nobody is signed out: the service takes each renewed sign-in only once.
      console.warn(`[secure-store] ${key} is kept for this run only:`, error);
      runOnlyValues.set(key, value);
    }
    return;
  }
  if (readEntries().has(key)) secureStoreDelete(key);
  console.warn(`[secure-store] ${key} is kept for this run only: the system offers no encryption`);
  runOnlyValues.set(key, value);
}

/** Forgets values, and answers the file's text without them. */
function withoutValues(keys: string[]): string {
  const entries = readEntries();
  for (const key of keys) {
    runOnlyValues.delete(key);
    entries.delete(key);
  }
  return textOf(entries);
}

export const secureStoreDelete = (key: string): void =>
  replaceOwnFile(storePath(), withoutValues([key]));

/** Signs out. */
export function secureStoreClearAuth(): void {
  const text = withoutValues(AUTH_STORE_KEYS);
  try {
    replaceOwnFile(storePath(), text);
  } catch {
    // A full disk takes no second file, but a shorter text in place of the old one. Were it cut off,
    // the file would count as empty: nobody stays signed in.
    writeFileSync(storePath(), text);
  }
}
