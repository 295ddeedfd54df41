import { sendingMs } from "@/bridge/netFetch";
import { servicePath } from "../servicePaths";
import { fetchZavikApi } from "../session/auth";
import { currentMember } from "../session/memberScope";

export interface RecordingOwner {
  personId: string;
  /** The calls name it themselves, since the user may work in another one by now. */
  organizationId?: string;
}

/** A recording at the service. */
interface MeetingRecordingRef extends RecordingOwner {
  id: string;
}

interface PreparedPart {
  uploadUrl?: string;
  fallbackUploadUrl?: string;
  uploadSessionId?: string;
}

/** Storage that accepts a connection and then says nothing must not hold up the recording. */
const UPLOAD_TIMEOUT_MS = 60_000;

async function post<Reply>(
  { personId, organizationId }: RecordingOwner,
  path: string,
  key: string,
  body: object,
) {
  // What was recorded for one person never goes up under the account of the next.
  if (currentMember()?.personId !== personId) throw new Error("Not authenticated");
  const headers: Record<string, string> = { "Idempotency-Key": `meeting-recording:${key}` };
  if (organizationId) headers["x-organization-id"] = organizationId;
  return fetchZavikApi<Reply>(path, { method: "POST", body: JSON.stringify(body), headers });
}

export function createMeetingRecording(
  owner: RecordingOwner,
  recording: { title: string; sessionId?: string; captureSource: "MIXED" | "MICROPHONE" },
) {
  const key = `create:${crypto.randomUUID()}`;
  const body = { ...recording, originPlatform: "DESKTOP" };
  return post<{ id: string }>(owner, "/v1/meeting-recordings", key, body);
}

export function prepareMeetingRecordingPart(
  recording: MeetingRecordingRef,
  part: { partNumber: number; sizeBytes: number; mimeType: string },
) {
  const { id } = recording;
  const { partNumber } = part;
  const path = servicePath`/v1/meeting-recordings/${id}/parts/${String(partNumber)}/prepare`;
  return post<PreparedPart>(recording, path, `prepare:${id}:${partNumber}`, part);
}

export function confirmMeetingRecordingPart(
  recording: MeetingRecordingRef,
  part: {
    partNumber: number;
    uploadSessionId: string | null;
    sizeBytes: number;
    mimeType: string;
  },
) {
  const { id } = recording;
  const { partNumber } = part;
  const path = servicePath`/v1/meeting-recordings/${id}/parts/${String(partNumber)}/complete`;
  return post(recording, path, `part-complete:${id}:${partNumber}`, part);
}

export function completeMeetingRecording(
  recording: MeetingRecordingRef,
  whole: {
    partNumbers: number[];
    durationMs: number;
    uploadSessionId?: string;
    mimeType: string;
  },
) {
  const { id } = recording;
  const path = servicePath`/v1/meeting-recordings/${id}/complete-upload`;
  return post(recording, path, `complete:${id}`, whole);
}

async function put(url: string, bytes: Blob, contentType: string, what: string) {
  const reply = await fetch(url, {
    method: "PUT",
    body: bytes,
    headers: { "Content-Type": contentType },
    signal: AbortSignal.timeout(UPLOAD_TIMEOUT_MS + sendingMs(bytes.size)),
  }).catch((cause) => {
    // In the words by which failures of the connection are known; the page's own say no more.
    throw new Error(`Meeting recording ${what}: network request failed`, { cause });
  });
  if (!reply.ok) throw new Error(`Meeting recording ${what} failed (${reply.status})`);
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

/** Sends a part to the storage, at its second address when the first one refuses. */
export async function putMeetingRecordingPart(
  { uploadUrl, fallbackUploadUrl }: PreparedPart,
  bytes: Blob,
  contentType: string,
) {
  const url = uploadUrl || fallbackUploadUrl;
  if (!url) throw new Error("Meeting recording upload URL was not returned");
  try {
    await put(url, bytes, contentType, "upload");
  } catch (failure) {
    if (!fallbackUploadUrl || fallbackUploadUrl === url) throw failure;
    await put(fallbackUploadUrl, bytes, contentType, "fallback upload").catch((second) => {
      throw new Error(`${messageOf(failure)}; ${messageOf(second)}`);
    });
  }
}
