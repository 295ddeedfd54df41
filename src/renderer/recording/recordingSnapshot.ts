import type { RecordingText } from "./recordingTexts";

/** What screens know of the meeting recorder. */
export interface MeetingRecordingSnapshot {
  status: "idle" | "starting" | "recording" | "paused" | "failed";
  id: string | null;
  durationMs: number;
  uploadedParts: number;
  pendingParts: number;
  totalParts: number;
  error: string | null;
  /** The system keeps the microphone silent. */
  isMuted: boolean;
  systemAudio: boolean;
  /** Why the computer's own sound is not recorded. */
  systemAudioNotice: RecordingText | null;
  /** Meetings that are over, but not at the service. */
  recoverableCount: number;
  /** Parts are being sent, of these or of the meeting that is recorded. */
  isUploading: boolean;
}

export const recorderAtRest: MeetingRecordingSnapshot = {
  status: "idle",
  id: null,
  durationMs: 0,
  uploadedParts: 0,
  pendingParts: 0,
  totalParts: 0,
  error: null,
  isMuted: false,
  systemAudio: false,
  systemAudioNotice: null,
  recoverableCount: 0,
  isUploading: false,
};

/** Whether the next press of the button ends a meeting, and does not begin one. */
export const isUnderWay = ({ status }: MeetingRecordingSnapshot) =>
  status === "recording" || status === "paused";
