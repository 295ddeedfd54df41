import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import {
  chunkKey,
  deleteLocalRecording,
  getLocalChunks,
  getLocalMeta,
  markLocalChunkUploaded,
  saveLocalChunk,
} from "./recordingStore";

function save(recordingId: string, partNo: number) {
  const chunk = {
    key: chunkKey(recordingId, partNo),
    recordingId,
    partNo,
    blob: new Blob(["sound"]),
    uploaded: false,
  };
  return saveLocalChunk(chunk, {
    id: recordingId,
    mimeType: "audio/webm",
    durationMs: 0,
    totalParts: partNo,
    uploadSessionId: null,
    completionPending: true,
    updatedAt: 0,
  });
}

test("a recording's parts come in their order, are marked, and go without another's", async () => {
  for (const partNo of [11, 2, 1, 10]) await save("one", partNo);
  await save("one:1", 1);
  await markLocalChunkUploaded("one:2");
  await markLocalChunkUploaded("one:3");
  const chunks = await getLocalChunks("one");
  expect(chunks.map(({ partNo, uploaded }) => [partNo, uploaded])).toEqual([
    [1, false],
    [2, true],
    [10, false],
    [11, false],
  ]);

  await deleteLocalRecording("one");
  await deleteLocalRecording("nothing");
  expect((await getLocalMeta()).map(({ id }) => id)).toEqual(["one:1"]);
  expect(await getLocalChunks("one")).toEqual([]);
  expect(await getLocalChunks("one:1")).toHaveLength(1);
});
