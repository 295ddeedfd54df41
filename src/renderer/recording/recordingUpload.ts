import {
  completeMeetingRecording,
  confirmMeetingRecordingPart,
  prepareMeetingRecordingPart,
  putMeetingRecordingPart,
} from "@/renderer/client/chats/meetingRecordings";
import { isRetryableDesktopFetchError } from "@/renderer/client/errors";
import { DesktopHttpError } from "@/renderer/client/http";
import { wait } from "@/renderer/kit/wait";
import {
  deleteLocalRecording,
  getLocalChunks,
  getLocalMeta,
  type LocalRecordingChunk,
  type LocalRecordingMeta,
  markLocalChunkUploaded,
  saveLocalMeta,
} from "./recordingStore";

export const DEFAULT_MIME_TYPE = "audio/webm";

const SCAN_MS = 3000;

/** A recording on its way to the service. */
export interface RecordingUpload {
  meta: LocalRecordingMeta & { confirmedParts: number[] };
  /** The finished parts that the service has not confirmed. They stay here even if the disk is full. */
  missing: LocalRecordingChunk[];
  /** It is still being recorded. */
  isGrowing: boolean;
  /** The numbers of the parts that the disk has not taken. */
  unstored: Set<number>;
  /** Why the last try to send it has failed. */
  failure?: unknown;
}

async function loadRecordingUpload(meta: LocalRecordingMeta): Promise<RecordingUpload> {
  const chunks = await getLocalChunks(meta.id);
  const confirmedParts =
    meta.confirmedParts ?? chunks.filter(({ uploaded }) => uploaded).map(({ partNo }) => partNo);
  const missing = chunks.filter(({ partNo }) => !confirmedParts.includes(partNo));
  return { meta: { ...meta, confirmedParts }, missing, isGrowing: false, unstored: new Set() };
}

/** What earlier windows have left of one person's recordings, the oldest first. */
export async function loadUnfinishedRecordings(personId: string) {
  const stored = (await getLocalMeta(personId)).filter((meta) => meta.completionPending);
  stored.sort((one, other) => one.updatedAt - other.updatedAt);
  return Promise.all(stored.map(loadRecordingUpload));
}

/**
 * A part that the disk had not written when the power failed can't be read, and nobody can send it. A
 * scanner for viruses keeps one to itself for a moment only.
 */
async function canBeRead(blob: Blob) {
  const read = () => blob.arrayBuffer().then(Boolean, () => false);
  if (await read()) return true;
  await wait(SCAN_MS);
  return read();
}

async function uploadPart({ meta }: RecordingUpload, chunk: LocalRecordingChunk) {
  const { key, partNo, blob } = chunk;
  const mimeType = blob.type || DEFAULT_MIME_TYPE;
  const part = { partNumber: partNo, sizeBytes: blob.size, mimeType };
  const prepared = await prepareMeetingRecordingPart(meta, part);
  if (prepared.uploadSessionId && prepared.uploadSessionId !== meta.uploadSessionId) {
    meta.uploadSessionId = prepared.uploadSessionId;
    await saveLocalMeta(meta).catch(() => {});
  }
  await putMeetingRecordingPart(prepared, blob, mimeType);
  await confirmMeetingRecordingPart(meta, { ...part, uploadSessionId: meta.uploadSessionId });
  meta.confirmedParts = [...meta.confirmedParts, partNo];
  // Unmarked, the part would at worst be sent once more.
  await markLocalChunkUploaded(key, meta).catch(() => {});
}

/** The storage may refuse a part by itself. What else fails would fail for the next ones, too. */
const concernsAll = (failure: unknown) =>
  failure instanceof DesktopHttpError || isRetryableDesktopFetchError(failure);

/**
 * Sends the parts in their order, also those that are finished meanwhile. Several at once would share
 * a slow line, on which none of them got through in time.
 */
async function uploadMissing(upload: RecordingUpload, onProgress: () => void) {
  const refused = new Map<LocalRecordingChunk, unknown>();
  for (;;) {
    const chunk = upload.missing.find((part) => !refused.has(part));
    if (!chunk) break;
    try {
      if (await canBeRead(chunk.blob)) await uploadPart(upload, chunk);
      upload.missing = upload.missing.filter((other) => other !== chunk);
    } catch (failure) {
      if (concernsAll(failure)) throw failure;
      refused.set(chunk, failure);
    }
    onProgress();
  }
  for (const refusal of refused.values()) throw refusal;
}

/**
 * Hands over what is missing and closes a recording that has ended; only then does its local copy go.
 * Answers whether the service has it whole.
 */
export async function sendRecording(upload: RecordingUpload, onProgress: () => void) {
  await uploadMissing(upload, onProgress);
  // The last part may have come just now.
  if (upload.isGrowing || upload.missing.length > 0) return false;
  const { meta } = upload;
  await completeMeetingRecording(meta, {
    partNumbers: meta.confirmedParts.toSorted((one, other) => one - other),
    durationMs: meta.durationMs,
    uploadSessionId: meta.uploadSessionId ?? undefined,
    mimeType: meta.mimeType,
  });
  await deleteLocalRecording(meta.id).catch((error) =>
    console.warn("[meeting-recording] local copy not deleted", error),
  );
  return true;
}
