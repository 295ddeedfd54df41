import {
  type DBSchema,
  type IDBPDatabase,
  type IDBPObjectStore,
  type IDBPTransaction,
  openDB,
} from "idb";
import type { RecordingOwner } from "@/renderer/client/chats/meetingRecordings";
import { personAtStart } from "@/renderer/client/session/profile";

/** A recording of which the service does not have everything yet. */
export interface LocalRecordingMeta extends RecordingOwner {
  id: string;
  mimeType: string;
  durationMs: number;
  /** How much longer the meeting was than its sound, as on a computer that slept or was too busy. */
  unheardMs?: number;
  /** Also the highest part number. */
  totalParts: number;
  uploadSessionId: string | null;
  /** The numbers of the parts that the service has; absent in what earlier versions have left. */
  confirmedParts?: number[];
  completionPending: boolean;
  /** Its person has ended it; otherwise it goes on, or has broken off. */
  isEnded?: boolean;
  updatedAt: number;
}

export interface LocalRecordingChunk {
  /** Of `chunkKey`. */
  key: string;
  recordingId: string;
  /** From 1. */
  partNo: number;
  blob: Blob;
  /** True only in what earlier versions have left: the service has the part. */
  uploaded: boolean;
}

interface Schema extends DBSchema {
  meta: { key: string; value: LocalRecordingMeta };
  chunks: { key: string; value: LocalRecordingChunk; indexes: { recordingId: string } };
}

const LOCAL_DB_NAME = "zavik-desktop-meeting-recordings";
const LOCAL_DB_VERSION = 2;
const LOCAL_META_STORE = "meta";
const LOCAL_CHUNK_STORE = "chunks";

export const chunkKey = (recordingId: string, partNo: number) => `${recordingId}:${partNo}`;

type Stores = ("meta" | "chunks")[];
type Upgrade = IDBPTransaction<Schema, Stores, "versionchange">;

/** The first version did not say whose recordings they are: those of whoever has used it last. */
async function claimRecordings(upgrade: Upgrade) {
  const store = upgrade.objectStore(LOCAL_META_STORE);
  for (const meta of await store.getAll()) {
    await store.put({ ...meta, personId: personAtStart ?? "" });
  }
}

/** Each use has a connection of its own, so that none stands in the way of a later version. */
async function withLocalDb<Result>(use: (db: IDBPDatabase<Schema>) => Promise<Result>) {
  if (typeof indexedDB === "undefined") throw new Error("IndexedDB unavailable");
  const db = await openDB<Schema>(LOCAL_DB_NAME, LOCAL_DB_VERSION, {
    upgrade(db, earlierVersion, _version, upgrade) {
      if (earlierVersion > 0) return claimRecordings(upgrade);
      db.createObjectStore(LOCAL_META_STORE, { keyPath: "id" });
      const chunks = db.createObjectStore(LOCAL_CHUNK_STORE, { keyPath: "key" });
      chunks.createIndex("recordingId", "recordingId");
    },
  });
  try {
    return await use(db);
  } finally {
    db.close();
  }
}

export function saveLocalMeta(meta: LocalRecordingMeta) {
  return withLocalDb((db) => db.put(LOCAL_META_STORE, meta));
}

/**
 * Stores what is known of a recording by then together with a change of one of its parts; on a full
 * disk, in the room that is held for it.
 */
async function saveWithPart(
  meta: LocalRecordingMeta,
  changePart: (parts: IDBPObjectStore<Schema, Stores, "chunks", "readwrite">) => Promise<unknown>,
) {
  const save = () =>
    withLocalDb(async (db) => {
      const change = db.transaction([LOCAL_META_STORE, LOCAL_CHUNK_STORE], "readwrite");
      await Promise.all([
        change.objectStore(LOCAL_META_STORE).put(meta),
        changePart(change.objectStore(LOCAL_CHUNK_STORE)),
        change.done,
      ]);
    });
  await save().catch(async () => {
    await window.api?.meetingRecording.leaveRoom();
    await save();
  });
}

export const saveLocalChunk = (chunk: LocalRecordingChunk, meta: LocalRecordingMeta) =>
  saveWithPart(meta, (parts) => parts.put(chunk));

/** What one person has left, in all organisations. */
export async function getLocalMeta(personId: string) {
  const all = await withLocalDb((db) => db.getAll(LOCAL_META_STORE));
  return all.filter((meta) => meta.personId === personId);
}

/** In the order of their numbers; the index has them in the order of their keys' text. */
export async function getLocalChunks(recordingId: string) {
  const chunks = await withLocalDb((db) =>
    db.getAllFromIndex(LOCAL_CHUNK_STORE, "recordingId", recordingId),
  );
  return chunks.sort((one, other) => one.partNo - other.partNo);
}

/** The service has the part, so its sound goes from here; its number stays with the recording. */
export const markLocalChunkUploaded = (key: string, meta: LocalRecordingMeta) =>
  saveWithPart(meta, (parts) => parts.delete(key));

/** Removes the recording whole or, when that fails, not at all. */
export function deleteLocalRecording(recordingId: string) {
  return withLocalDb(async (db) => {
    const change = db.transaction([LOCAL_META_STORE, LOCAL_CHUNK_STORE], "readwrite");
    const chunks = change.objectStore(LOCAL_CHUNK_STORE);
    const keys = await chunks.index("recordingId").getAllKeys(recordingId);
    await Promise.all([
      change.objectStore(LOCAL_META_STORE).delete(recordingId),
      ...keys.map((key) => chunks.delete(key)),
      change.done,
    ]);
  });
}
