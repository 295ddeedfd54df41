import type { AudioRecorder } from "./audioRecorder";
import { chunkKey, type LocalRecordingChunk, saveLocalChunk } from "./recordingStore";
import type { RecordingUpload } from "./recordingUpload";

const SLICES_IN_PART = 10;

/**
 * Puts what is being recorded together into parts. The part that still grows is stored with each
 * slice, so that not even a killed client loses more than the last one.
 */
export function collectParts(
  upload: RecordingUpload,
  audio: Pick<AudioRecorder, "soundMs">,
  onPart: (part: LocalRecordingChunk, isStored: Promise<boolean>) => void,
) {
  const { meta } = upload;
  const startedAt = audio.soundMs();
  let growing: { part: LocalRecordingChunk; slices: number } | null = null;
  let stored = Promise.resolve(true);

  function beginPart() {
    const partNo = ++meta.totalParts;
    const key = chunkKey(meta.id, partNo);
    const part = { key, recordingId: meta.id, partNo, blob: new Blob(), uploaded: false };
    upload.missing.push(part);
    return { part, slices: 0 };
  }

  function store(part: LocalRecordingChunk) {
    const asItIs = { ...part };
    stored = stored
      .then(() => saveLocalChunk(asItIs, meta))
      .then(() => true)
      // It still goes to the service, and stays in memory until it is there.
      .catch((error) => {
        console.warn("[meeting-recording] not stored on this computer", error);
        return false;
      });
  }

  return {
    take(slice: Blob) {
      growing ??= beginPart();
      const { part } = growing;
      part.blob = new Blob([part.blob, slice], { type: slice.type });
      meta.durationMs = Math.round(audio.soundMs() - startedAt);
      meta.updatedAt = Date.now();
      store(part);
      growing.slices += 1;
      if (growing.slices < SLICES_IN_PART) return;
      growing = null;
      onPart(part, stored);
    },
    /** Settles when all of it is stored, as far as it can be. */
    stored: () => stored,
  };
}
