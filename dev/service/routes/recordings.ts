/*
 * Takes a meeting recording in numbered parts and, shortly after the upload is declared complete,
 * publishes an event and a notification about it. For each part the client calls prepare, puts the
 * bytes at the address it received, and then calls complete to confirm them. The bytes stay in the
 * part's record. The minutes state the length and the number of confirmed parts, since no speech
 * is transcribed.
 */
import { type Base, bodyOf, type Call, recordOf, refusal } from "../call";
import { createEvent } from "../creations";
import { later } from "../lifetime";
import { notify } from "../notices";
import type { Recording, RecordingPart } from "../store/recordings";
import { newId, store } from "../store/store";

const TRANSCRIPTION_MS = 2000;

/** The page uploads the parts of a recording itself, without signing in. */
export function serveUploads(runtime: Base): void {
  runtime.put("/uploads/:id/:number/:way", async (call) => {
    const recording = store.recording.get(call.req.param("id"));
    // A part exists only after prepare, so bytes for a number that was not prepared get a 404.
    const part = recording?.parts.find(({ number }) => number === Number(call.req.param("number")));
    if (!part) throw refusal(404, "上传地址已失效");
    part.bytes = new Uint8Array(await call.req.arrayBuffer());
    return call.json({});
  });
}

export function serveRecordings(runtime: Base): void {
  runtime.post("/v1/meeting-recordings", async (call) => {
    const { title, sessionId, captureSource } = await bodyOf<Recording>(call);
    const recording: Recording = {
      id: newId("rec"),
      organizationId: call.get("organization").id,
      userId: call.get("user").id,
      title: title?.trim() || "会议录音",
      sessionId: sessionId ?? null,
      captureSource: captureSource ?? "MICROPHONE",
      uploadSessionId: newId("upl"),
      state: "open",
      parts: [],
    };
    store.recording.set(recording.id, recording);
    return call.json({ id: recording.id });
  });

  const part = "/v1/meeting-recordings/:id/parts/:number";

  runtime.post(`${part}/prepare`, async (call) => {
    const recording = recordingOf(call);
    const { mimeType = "", sizeBytes = 0 } = await bodyOf<RecordingPart>(call);
    const number = Number(call.req.param("number"));
    // Preparing a number again replaces the earlier part, with its bytes and its confirmation, so
    // the part must be uploaded and confirmed anew.
    recording.parts = recording.parts.filter((other) => other.number !== number);
    recording.parts.push({ number, mimeType, sizeBytes, bytes: null, isConfirmed: false });
    // Both addresses lead to the same upload route, which does not look at the last segment.
    const address = `http://${call.req.header("host")}/uploads/${recording.id}/${number}`;
    return call.json({
      uploadUrl: `${address}/direct`,
      fallbackUploadUrl: `${address}/fallback`,
      uploadSessionId: recording.uploadSessionId,
    });
  });

  runtime.post(`${part}/complete`, async (call) => {
    const { sizeBytes } = await bodyOf<RecordingPart>(call);
    const number = Number(call.req.param("number"));
    const uploaded = recordingOf(call).parts.find((other) => other.number === number);
    // The stored bytes are measured against the size sent with this call, not the one given to
    // prepare. A part that was cut short stays unconfirmed and does not count in the minutes.
    if (!uploaded?.bytes || uploaded.bytes.length !== sizeBytes) {
      throw refusal(400, "这一段录音没有完整上传");
    }
    uploaded.isConfirmed = true;
    return call.json({});
  });

  runtime.post("/v1/meeting-recordings/:id/complete-upload", async (call) => {
    const recording = recordingOf(call);
    const { durationMs = 0 } = await bodyOf<{ durationMs: number }>(call);
    recording.state = "complete";
    // The reply does not wait for the minutes, which follow two seconds later.
    later(TRANSCRIPTION_MS, () => publishMinutes(recording, durationMs));
    return call.json({});
  });
}

function recordingOf(call: Call): Recording {
  return recordOf(call, store.recording, call.req.param("id"));
}

/**
 * Reads the parts when the timer fires, so a part confirmed during the delay still counts. The
 * event comes first because the notification carries its id.
 */
function publishMinutes(recording: Recording, durationMs: number): void {
  const { organizationId, userId, title, parts } = recording;
  const confirmed = parts.filter(({ isConfirmed }) => isConfirmed).length;
  // The length is rounded to minutes but is at least 1: 95,000 ms is about 1.58 and shows as 2,
  // while 20,000 ms rounds to 0 and shows as 1.
  const event = createEvent({
    organizationId,
    createdById: userId,
    platformTypeSlug: "meeting-record",
    title,
    summary: `录音 ${Math.max(1, Math.round(durationMs / 60_000))} 分钟，共 ${confirmed} 段。`,
    body: "录音已保存。开发服务不转写语音，这里只有录音的长度。",
  });
  notify({
    organizationId,
    userId,
    type: "MEETING_RECORDING_READY",
    href: "/feed",
    actorLabel: null,
    summary: `《${title}》已整理成会议记录`,
    eventId: event.id,
  });
}
