import { createMeetingRecording } from "@/renderer/client/chats/meetingRecordings";
import { isRetryableDesktopFetchError } from "@/renderer/client/errors";
import {
  getDesktopAuthSnapshot,
  subscribeDesktopAuth,
  zavikAuth,
} from "@/renderer/client/session/auth";
import { createStore } from "@/renderer/kit/store";
import { type AudioRecorder, openAudioRecorder } from "./audioRecorder";
import { type MeetingRecordingSnapshot, recorderAtRest } from "./recordingSnapshot";
import { chunkKey, getLocalMeta, type LocalRecordingChunk, saveLocalChunk } from "./recordingStore";
import {
  finishRecordingUpload,
  loadRecordingUpload,
  type RecordingUpload,
  uploadPart,
} from "./recordingUpload";

interface RunningRecording {
  audio: AudioRecorder;
  upload: RecordingUpload;
  startedAt: number;
}

const messageOf = (error: unknown, fallback: string) =>
  (error instanceof Error && error.message) || fallback;

async function keepLocally(chunk: LocalRecordingChunk, { meta }: RecordingUpload) {
  try {
    await saveLocalChunk(chunk, { ...meta, updatedAt: Date.now() });
  } catch (error) {
    // It still goes to the service, and stays in memory until it is there.
    console.warn("[meeting-recording] part not stored on this computer", error);
  }
}

/**
 * Records a meeting in parts. Each part is stored on this computer, sent to the service at once,
 * and kept until the service has the whole recording. What fails shows in the snapshot only.
 */
export class DesktopMeetingRecordingService {
  readonly #state = createStore(recorderAtRest);
  readonly subscribe = this.#state.subscribe;
  readonly getSnapshot = this.#state.get;
  readonly use = this.#state.use;

  #running: RunningRecording | null = null;
  /** Settles when the parts of the running recording have been tried. */
  #uploads: Promise<unknown> = Promise.resolve();
  /** Recordings whose upload has failed in this window. */
  readonly #unfinished = new Map<string, RecordingUpload>();
  /** Those that have failed twice: the next start offers them again. */
  readonly #setAside = new Set<string>();

  constructor() {
    window.api?.meetingRecording.onAppQuit(() => this.persistPendingOnAppQuit());
    // Nobody could end it, or see that it runs.
    subscribeDesktopAuth(() => {
      if (!getDesktopAuthSnapshot().tokens?.accessToken) void this.stop();
    });
    void this.refreshRecoverableCount();
  }

  async start(sessionId: string | null) {
    const { status, recoverableCount } = this.getSnapshot();
    if (status !== "idle" && status !== "failed") return;
    this.#state.set({ ...recorderAtRest, status: "starting", recoverableCount });
    let audio: AudioRecorder | undefined;
    try {
      audio = await openAudioRecorder();
      const upload = await this.#announce(audio, sessionId);
      const startedAt = Date.now();
      audio.start(
        (slice) => this.#take(slice, upload, Date.now() - startedAt),
        () => this.#endBroken(),
      );
      this.#running = { audio, upload, startedAt };
      const { systemAudio, systemAudioNotice } = audio;
      this.#change({ status: "recording", id: upload.meta.id, systemAudio, systemAudioNotice });
    } catch (error) {
      void audio?.close();
      this.#fail(error, "Unable to start desktop meeting recording");
    }
  }

  /** Opens the recording at the service. */
  async #announce(audio: AudioRecorder, sessionId: string | null): Promise<RecordingUpload> {
    const organizationId = (await zavikAuth.getTokens()).organizationId ?? undefined;
    const { id } = await createMeetingRecording(organizationId, {
      title: "会议录音",
      sessionId: sessionId ?? undefined,
      captureSource: audio.systemAudio ? "MIXED" : "MICROPHONE",
    });
    const meta = {
      id,
      organizationId,
      mimeType: audio.mimeType,
      durationMs: 0,
      totalParts: 0,
      uploadSessionId: null,
      completionPending: true,
      updatedAt: Date.now(),
    };
    return { meta, partNumbers: [], missing: [] };
  }

  #take(blob: Blob, upload: RecordingUpload, durationMs: number) {
    const { meta } = upload;
    const partNo = ++meta.totalParts;
    meta.durationMs = durationMs;
    const key = chunkKey(meta.id, partNo);
    const chunk = { key, recordingId: meta.id, partNo, blob, uploaded: false };
    upload.partNumbers.push(partNo);
    upload.missing.push(chunk);
    this.#count(upload);
    const kept = keepLocally(chunk, upload);
    this.#uploads = this.#uploads.then(async () => {
      await kept;
      // After the end, all that is missing goes up together.
      if (this.#running?.upload !== upload) return;
      try {
        await uploadPart(upload, chunk);
        this.#change({ error: null });
      } catch (error) {
        this.#change({ error: messageOf(error, "Meeting recording upload failed") });
      }
      this.#count(upload);
    });
  }

  /** The recorder has given up by itself; what it has recorded is kept. */
  async #endBroken() {
    await this.stop();
    if (this.getSnapshot().status === "idle") {
      this.#fail(null, "Desktop meeting recording failed");
    }
  }

  async stop() {
    const running = this.#running;
    if (!running) return;
    this.#running = null;
    const { audio, upload, startedAt } = running;
    upload.meta.durationMs = Date.now() - startedAt;
    this.#change({ status: "uploading", durationMs: upload.meta.durationMs });
    await audio.close();
    await this.#uploads;
    await this.#finish([upload], "Unable to finish desktop meeting recording");
  }

  pause() {
    if (!this.#running || this.getSnapshot().status !== "recording") return;
    this.#running.audio.pause();
    this.#change({ status: "paused", durationMs: Date.now() - this.#running.startedAt });
  }

  resume() {
    if (!this.#running || this.getSnapshot().status !== "paused") return;
    this.#running.audio.resume();
    this.#change({ status: "recording" });
  }

  /** Finishes what earlier windows and failed uploads have left behind. */
  async resumePending() {
    const stored = await getLocalMeta().catch(() => []);
    const left = stored.filter((meta) => meta.completionPending && !this.#unfinished.has(meta.id));
    const uploads = [
      ...this.#unfinished.values(),
      ...(await Promise.all(left.map(loadRecordingUpload))),
    ];
    const { status } = this.getSnapshot();
    if (status !== "idle" && status !== "failed") return;
    await this.#finish(uploads, "Unable to resume desktop meeting recording");
  }

  async #finish(uploads: RecordingUpload[], fallback: string) {
    const isRetry = this.getSnapshot().canRetryUpload;
    let failure: { error: unknown } | null = null;
    for (const upload of uploads) {
      const { id, durationMs } = upload.meta;
      this.#change({ status: "uploading", id, durationMs, error: null });
      this.#count(upload);
      try {
        await finishRecordingUpload(upload, () => this.#count(upload));
        this.#unfinished.delete(id);
      } catch (error) {
        this.#unfinished.set(id, upload);
        if (isRetry) this.#setAside.add(id);
        failure ??= { error };
        // Without a network the others would only fail, too.
        if (isRetryableDesktopFetchError(error)) break;
      }
    }
    await this.refreshRecoverableCount();
    this.#change({ canRetryUpload: failure !== null && !isRetry });
    if (failure) this.#fail(failure.error, fallback);
    else this.#change({ status: "idle" });
  }

  /** Asks for what has been recorded since the last slice; it is stored like the others. */
  persistPendingOnAppQuit() {
    this.#running?.audio.flush();
  }

  async refreshRecoverableCount() {
    try {
      const stored = await getLocalMeta();
      const pending = stored.filter(
        ({ id, completionPending }) => completionPending && !this.#setAside.has(id),
      );
      this.#change({ recoverableCount: pending.length });
    } catch {
      // The count stays what it was.
    }
  }

  #count({ partNumbers, missing }: RecordingUpload) {
    const totalParts = partNumbers.length;
    const pendingParts = missing.length;
    this.#change({ totalParts, pendingParts, uploadedParts: totalParts - pendingParts });
  }

  #change(change: Partial<MeetingRecordingSnapshot>) {
    this.#state.set((state) => ({ ...state, ...change }));
  }

  #fail(error: unknown, fallback: string) {
    this.#change({ status: "failed", error: messageOf(error, fallback) });
  }
}

export const desktopMeetingRecordingService = new DesktopMeetingRecordingService();
export const useDesktopMeetingRecording = () => desktopMeetingRecordingService.use();
