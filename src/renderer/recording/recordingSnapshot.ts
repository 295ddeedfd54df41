/** What screens know of the meeting recorder. */
export interface MeetingRecordingSnapshot {
  /** "uploading" only after the end of a recording; while it runs, its parts go up beside it. */
  status: "idle" | "starting" | "recording" | "paused" | "uploading" | "failed";
  id: string | null;
  durationMs: number;
  uploadedParts: number;
  pendingParts: number;
  totalParts: number;
  error: string | null;
  systemAudio: boolean;
  systemAudioNotice: string | null;
  /** Stored recordings that the user can finish. */
  recoverableCount: number;
  /** The upload has failed for the first time. */
  canRetryUpload: boolean;
}

export const recorderAtRest: MeetingRecordingSnapshot = {
  status: "idle",
  id: null,
  durationMs: 0,
  uploadedParts: 0,
  pendingParts: 0,
  totalParts: 0,
  error: null,
  systemAudio: false,
  systemAudioNotice: null,
  recoverableCount: 0,
  canRetryUpload: false,
};

/** What the next press of the button does. */
export function nextRecordingStep(snapshot: MeetingRecordingSnapshot) {
  const { status, recoverableCount, canRetryUpload } = snapshot;
  if (status === "recording" || status === "paused") return "stop";
  if (status === "failed") return canRetryUpload ? "upload" : "start";
  return recoverableCount > 0 ? "upload" : "start";
}
