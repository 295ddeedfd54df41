import {
  completeMeetingRecording,
  confirmMeetingRecordingPart,
  prepareMeetingRecordingPart,
  putMeetingRecordingPart,
} from "@/renderer/client/chats/meetingRecordings";
import { isRetryableDesktopFetchError } from "@/renderer/client/errors";
import { DesktopHttpError } from "@/renderer/client/http";
import {
  deleteLocalRecording,
  getLocalChunks,
  type LocalRecordingChunk,
  type LocalRecordingMeta,
  markLocalChunkUploaded,
  saveLocalMeta,
} from "./recordingStore";

export const DEFAULT_MIME_TYPE = "audio/webm";

/** A recording on its way to the service. */
export interface RecordingUpload {
  meta: LocalRecordingMeta & { confirmedParts: number[] };
  /** The parts that the service has not confirmed. They stay here even if the disk is full. */
  missing: LocalRecordingChunk[];
}

const LOCAL_RETRY_COUNT = 3;
const WORKERS = 3;

/** Takes up a recording that an earlier window, or an earlier try, has left behind. */
export async function loadRecordingUpload(meta: LocalRecordingMeta): Promise<RecordingUpload> {
  const chunks = await getLocalChunks(meta.id);
  const confirmedParts =
    meta.confirmedParts ?? chunks.filter(({ uploaded }) => uploaded).map(({ partNo }) => partNo);
  const missing: LocalRecordingChunk[] = [];
  for (const chunk of chunks) {
    if (confirmedParts.includes(chunk.partNo)) continue;
    // A part that the disk had not written when the power failed cannot be read, and nobody can send it.
    const isWhole = await chunk.blob.arrayBuffer().then(Boolean, () => false);
    if (isWhole) missing.push(chunk);
  }
  return { meta: { ...meta, confirmedParts }, missing };
}

export async function uploadPart(upload: RecordingUpload, chunk: LocalRecordingChunk) {
  const { meta } = upload;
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
  upload.missing = upload.missing.filter((other) => other !== chunk);
  meta.confirmedParts = [...meta.confirmedParts, partNo];
  // Unmarked, the part would at worst be sent once more.
  await markLocalChunkUploaded(key, meta).catch(() => {});
}

/** The service has understood the call and says no: asking again would not help. */
const isRefusal = (error: unknown) =>
  error instanceof DesktopHttpError && !isRetryableDesktopFetchError(error);

async function uploadPartPatiently(upload: RecordingUpload, chunk: LocalRecordingChunk) {
  for (let failures = 0; ; failures++) {
    try {
      return await uploadPart(upload, chunk);
    } catch (error) {
      if (failures === LOCAL_RETRY_COUNT || isRefusal(error)) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, 1000 * 2 ** failures));
  }
}

async function uploadMissing(upload: RecordingUpload, onProgress: () => void) {
  const waiting = [...upload.missing];
  async function work() {
    for (let chunk = waiting.shift(); chunk; chunk = waiting.shift()) {
      try {
        await uploadPartPatiently(upload, chunk);
      } catch (error) {
        // The others end with the part that they are at.
        waiting.length = 0;
        throw error;
      }
      onProgress();
    }
  }
  const ends = await Promise.allSettled(Array.from({ length: WORKERS }, work));
  const failure = ends.find((end) => end.status === "rejected");
  if (failure) throw failure.reason;
}

/** Hands over what is missing and closes the recording; only then does its local copy go. */
export async function finishRecordingUpload(upload: RecordingUpload, onProgress: () => void) {
  await uploadMissing(upload, onProgress);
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
}
