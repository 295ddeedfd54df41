import { type AudioRecorder, SLICE_MS } from "./audioRecorder";
import { chunkKey, type LocalRecordingChunk, saveLocalChunk } from "./recordingStore";
import type { RecordingUpload } from "./recordingUpload";

const SLICES_IN_PART = 10;
const PART_MS = SLICES_IN_PART * SLICE_MS;

/** How much of a meeting is in none of the parts that the service has. */
export function missingMs({
  durationMs,
  unheardMs = 0,
  totalParts,
  confirmedParts,
}: RecordingUpload["meta"]) {
  const lengths = Array.from({ length: totalParts }, (_, part) =>
    confirmedParts.includes(part + 1) ? 0 : Math.min(PART_MS, durationMs - part * PART_MS),
  );
  return lengths.reduce((sum, length) => sum + length, unheardMs);
}

/**
 * Puts what is being recorded together into parts. The part that still grows is stored with each
 * slice, so that not even a killed client loses more than the last one.
 */
export function collectParts(
  upload: RecordingUpload,
  audio: Pick<AudioRecorder, "soundMs">,
  onPart: () => void,
) {
  const { meta } = upload;
  const startedAt = audio.soundMs();
  const beganAt = Date.now();
  let growing: { part: LocalRecordingChunk; slices: number } | null = null;
  let stored = Promise.resolve();

  function beginPart() {
    const partNo = ++meta.totalParts;
    const key = chunkKey(meta.id, partNo);
    const part = { key, recordingId: meta.id, partNo, blob: new Blob(), uploaded: false };
    return { part, slices: 0 };
  }

  function store(part: LocalRecordingChunk) {
    const asItIs = { ...part };
    stored = stored
      .then(() => saveLocalChunk(asItIs, meta))
      .then(() => void upload.unstored.delete(part.partNo))
      // It still goes to the service, and stays in memory until it is there.
      .catch((error) => {
        console.warn("[meeting-recording] not stored on this computer", error);
        upload.unstored.add(part.partNo);
      });
  }

  /** Stored first: what the service has would otherwise come back to the disk. */
  async function finishPart() {
    const part = growing?.part;
    growing = null;
    await stored;
    if (part) upload.missing.push(part);
  }

  return {
    take(slice: Blob) {
      growing ??= beginPart();
      const { part } = growing;
      part.blob = new Blob([part.blob, slice], { type: slice.type });
      meta.durationMs = Math.round(audio.soundMs() - startedAt);
      // Of the clocks, only this one goes on everywhere while the computer sleeps.
      meta.updatedAt = Date.now();
      meta.unheardMs = Math.max(0, meta.updatedAt - beganAt - meta.durationMs);
      store(part);
      growing.slices += 1;
      if (growing.slices === SLICES_IN_PART) void finishPart().then(onPart);
    },
    /** Settles when there is no more to come. */
    async end() {
      await finishPart();
      upload.isGrowing = false;
    },
  };
}
