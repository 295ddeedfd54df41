export interface RecordingPart {
  number: number;
  mimeType: string;
  sizeBytes: number;
  bytes: Uint8Array | null;
  isConfirmed: boolean;
}

export interface Recording {
  id: string;
  organizationId: string;
  userId: string;
  title: string;
  sessionId: string | null;
  captureSource: "MIXED" | "MICROPHONE";
  uploadSessionId: string;
  state: "open" | "complete";
  parts: RecordingPart[];
}
