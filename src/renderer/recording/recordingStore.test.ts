import "fake-indexeddb/auto";
import { openDB } from "idb";
import { expect, test, vi } from "vitest";
import {
  chunkKey,
  deleteLocalRecording,
  getLocalChunks,
  getLocalMeta,
  markLocalChunkUploaded,
  saveLocalChunk,
} from "./recordingStore";

vi.mock("@/renderer/client/session/profile", () => ({ personAtStart: "lin" }));

const part = (recordingId: string, partNo: number) =>
  [
    {
      key: chunkKey(recordingId, partNo),
      recordingId,
      partNo,
      blob: new Blob(["sound"]),
      uploaded: false,
    },
    {
      id: recordingId,
      personId: "lin",
      mimeType: "audio/webm",
      durationMs: 0,
      totalParts: partNo,
      uploadSessionId: null,
      completionPending: true,
      updatedAt: 0,
    },
  ] as const;

test("recordings of the first version belong to whoever has been signed in since", async () => {
  const db = await openDB("zavik-desktop-meeting-recordings", 1, {
    upgrade(fresh) {
      fresh.createObjectStore("meta", { keyPath: "id" });
      const chunks = fresh.createObjectStore("chunks", { keyPath: "key" });
      chunks.createIndex("recordingId", "recordingId");
    },
  });
  await db.put("meta", { id: "early", completionPending: true });
  db.close();
  expect(await getLocalMeta("lin")).toMatchObject([{ id: "early", completionPending: true }]);
  expect(await getLocalMeta("chen")).toEqual([]);
  await deleteLocalRecording("early");
});

test("a recording's parts come in their order, until the service has them, and go without another's", async () => {
  for (const partNo of [11, 2, 1, 10]) await saveLocalChunk(...part("one", partNo));
  await saveLocalChunk(...part("one:1", 1));
  const [{ key }, meta] = part("one", 2);
  await markLocalChunkUploaded(key, { ...meta, confirmedParts: [2] });
  expect((await getLocalChunks("one")).map(({ partNo }) => partNo)).toEqual([1, 10, 11]);
  expect((await getLocalMeta("lin"))[0]?.confirmedParts).toEqual([2]);

  await deleteLocalRecording("one");
  await deleteLocalRecording("nothing");
  expect((await getLocalMeta("lin")).map(({ id }) => id)).toEqual(["one:1"]);
  expect(await getLocalChunks("one")).toEqual([]);
  expect(await getLocalChunks("one:1")).toHaveLength(1);
});
