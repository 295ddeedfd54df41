import { createMeetingRecording } from "@/renderer/client/chats/meetingRecordings";
import { isRetryableDesktopFetchError } from "@/renderer/client/errors";
import { currentMember, subscribeMember, useMember } from "@/renderer/client/session/memberScope";
import { createStore } from "@/renderer/kit/store";
import { type AudioRecorder, openAudioRecorder } from "./audioRecorder";
import { collectParts } from "./recordedParts";
import { warnAtOnce, warnOfLoss } from "./recordingNotices";
import { type MeetingRecordingSnapshot, recorderAtRest } from "./recordingSnapshot";
import { getLocalMeta, type LocalRecordingChunk, type LocalRecordingMeta } from "./recordingStore";
import { finishRecordingUpload, type RecordingUpload, uploadPart } from "./recordingUpload";
import { belongsHere, createUnsentRecordings } from "./unsentRecordings";

/** A second click that comes sooner belongs to the first one. */
const DOUBLE_CLICK_MS = 1000;

/** What is no older has run until the page before this one ended. */
const JUST_NOW_MS = 60_000;

interface RunningRecording {
  audio: AudioRecorder;
  upload: RecordingUpload;
  /** By the clock that nobody sets. */
  startedAt: number;
  stored(): Promise<unknown>;
}

const messageOf = (error: unknown, fallback: string) =>
  (error instanceof Error && error.message) || fallback;

/**
 * Records one person's meetings in parts. Each part is stored on this computer, sent to the service
 * at once, and kept until the service has the whole recording. What fails shows in the snapshot;
 * only where sound may be lost or is, a notice says so.
 */
export class DesktopMeetingRecordingService {
  readonly #state = createStore(recorderAtRest);
  readonly subscribe = this.#state.subscribe;
  readonly getSnapshot = this.#state.get;
  readonly use = this.#state.use;

  /** Ends when the person signs out. */
  #stay = new AbortController();
  #running: RunningRecording | null = null;
  /** Settles when the parts of the running recording have been tried. */
  #uploads: Promise<unknown> = Promise.resolve();
  /** The last one that the user was told to be at risk. */
  #endangered: RecordingUpload | null = null;
  readonly #unsent: ReturnType<typeof createUnsentRecordings>;

  constructor(readonly personId: string) {
    this.#unsent = createUnsentRecordings(personId);
    window.api?.meetingRecording.onAppQuit(() => this.persistPendingOnAppQuit());
    subscribeMember(() => this.#followMember());
    void this.refreshRecoverableCount();
    void this.#lookForBreak();
  }

  async #lookForBreak() {
    const stored = await getLocalMeta(this.personId).catch(() => []);
    const latest = Date.now() - JUST_NOW_MS;
    if (stored.some((meta) => !meta.isEnded && meta.updatedAt > latest)) warnAtOnce("brokenOff");
  }

  #followMember() {
    if (currentMember()?.personId !== this.personId) {
      this.#stay.abort();
      void this.#leave();
      return;
    }
    if (this.#stay.signal.aborted) this.#stay = new AbortController();
    if (this.getSnapshot().status === "failed") this.#state.set(recorderAtRest);
    void this.refreshRecoverableCount();
  }

  /** Nobody could end it, or see that it runs. What there is waits for its person. */
  async #leave() {
    const running = this.#running;
    this.#running = null;
    if (this.getSnapshot().status !== "uploading") this.#state.set(recorderAtRest);
    if (!running) return;
    const { audio, upload } = running;
    this.#unsent.keep(upload);
    await audio.close();
    window.api?.meetingRecording.leaveRoom().catch(() => {});
    window.api?.keepAwake(false);
    // The service may have ended the session in the middle of the meeting.
    warnAtOnce("brokenOff");
  }

  async start(sessionId: string | null) {
    const { status, recoverableCount } = this.getSnapshot();
    if (status !== "idle" && status !== "failed") return;
    this.#state.set({ ...recorderAtRest, status: "starting", recoverableCount });
    const { signal } = this.#stay;
    let audio: AudioRecorder | undefined;
    try {
      audio = await openAudioRecorder();
      signal.addEventListener("abort", audio.close);
      signal.throwIfAborted();
      const upload = await this.#announce(audio, sessionId);
      signal.throwIfAborted();
      const parts = collectParts(upload, audio, (part, stored) => this.#send(part, stored, upload));
      audio.start({
        onSlice: (slice) => {
          parts.take(slice);
          this.#count(upload);
        },
        onBroken: () => this.#endBroken(),
        onMuted: () => warnAtOnce("muted"),
        onSystemAudioLost: (systemAudioNotice) => {
          this.#change({ systemAudio: false, systemAudioNotice });
          warnAtOnce("microphoneAlone");
        },
      });
      window.api?.meetingRecording.takeRoom().catch(() => {});
      // In a meeting nobody touches it for long.
      window.api?.keepAwake(true);
      this.#running = { audio, upload, startedAt: performance.now(), stored: parts.stored };
      const systemAudioNotice = audio.systemAudioNotice();
      const systemAudio = systemAudioNotice === null;
      this.#change({ status: "recording", id: upload.meta.id, systemAudio, systemAudioNotice });
    } catch (error) {
      void audio?.close();
      if (!signal.aborted) this.#fail(error, "Unable to start desktop meeting recording");
    }
  }

  /** Opens the recording at the service. */
  async #announce(audio: AudioRecorder, sessionId: string | null): Promise<RecordingUpload> {
    const organizationId = currentMember()?.organizationId ?? undefined;
    const owner = { personId: this.personId, organizationId };
    const { id } = await createMeetingRecording(owner, {
      title: "会议录音",
      sessionId: sessionId ?? undefined,
      captureSource: audio.systemAudioNotice() ? "MICROPHONE" : "MIXED",
    });
    const meta = {
      id,
      ...owner,
      mimeType: audio.mimeType,
      durationMs: 0,
      totalParts: 0,
      uploadSessionId: null,
      confirmedParts: [],
      completionPending: true,
      updatedAt: Date.now(),
    };
    return { meta, missing: [] };
  }

  #send(part: LocalRecordingChunk, stored: Promise<boolean>, upload: RecordingUpload) {
    this.#uploads = this.#uploads.then(async () => {
      const isStored = await stored;
      // After the end, all that is missing goes up together.
      if (this.#running?.upload !== upload) return;
      try {
        await uploadPart(upload, part);
        this.#change({ error: null });
      } catch (error) {
        this.#change({ error: messageOf(error, "Meeting recording upload failed") });
        if (!isStored) this.#warnOfDanger(upload);
      }
      this.#count(upload);
    });
  }

  /** Neither the disk nor the service takes the sound, which would end with the client. */
  #warnOfDanger(upload: RecordingUpload) {
    if (this.#endangered === upload) return;
    this.#endangered = upload;
    warnOfLoss("onlyInMemory");
  }

  /** The recorder has given up by itself; what it has recorded is kept. */
  async #endBroken() {
    warnAtOnce("brokenOff");
    await this.stop();
    if (this.getSnapshot().status === "idle") {
      this.#fail(null, "Desktop meeting recording failed");
    }
  }

  /** Whether a press on its button may still be part of the one that has begun it. */
  hasJustBegun() {
    return this.#running !== null && performance.now() - this.#running.startedAt < DOUBLE_CLICK_MS;
  }

  async stop() {
    const running = this.#running;
    if (!running) return;
    this.#running = null;
    const { audio, upload, stored } = running;
    this.#change({ status: "uploading", durationMs: upload.meta.durationMs });
    upload.meta.isEnded = true;
    await audio.close();
    await Promise.all([stored(), this.#uploads]);
    await this.#finish([upload], "Unable to finish desktop meeting recording");
  }

  pause() {
    if (!this.#running || this.getSnapshot().status !== "recording") return;
    this.#running.audio.pause();
    this.#change({ status: "paused", durationMs: this.#running.upload.meta.durationMs });
  }

  resume() {
    if (!this.#running || this.getSnapshot().status !== "paused") return;
    this.#running.audio.resume();
    this.#change({ status: "recording" });
  }

  /** Finishes what earlier windows and failed uploads have left behind. */
  resumePending() {
    return this.#resume(true);
  }

  /** Nobody has to press again for what only the connection has held up. */
  readonly #goOn = () => void this.#resume(false);

  async #resume(isAsked: boolean) {
    const uploads = await this.#unsent.load();
    const { status } = this.getSnapshot();
    if (status !== "idle" && status !== "failed") return;
    await this.#finish(uploads, "Unable to resume desktop meeting recording", isAsked);
  }

  async #finish(uploads: RecordingUpload[], fallback: string, isAsked = true) {
    const isRetry = isAsked && this.getSnapshot().canRetryUpload;
    let failure: { error: unknown; meta: LocalRecordingMeta } | null = null;
    for (const upload of uploads) {
      const { meta } = upload;
      const { id, durationMs } = meta;
      this.#change({ status: "uploading", id, durationMs, error: null });
      this.#count(upload);
      try {
        await finishRecordingUpload(upload, () => this.#count(upload));
        this.#unsent.drop(id);
        if (meta.confirmedParts.length < meta.totalParts) warnOfLoss("incomplete");
      } catch (error) {
        this.#unsent.keep(upload);
        failure ??= { error, meta };
        if (isRetryableDesktopFetchError(error)) {
          const { signal } = this.#stay;
          // Once for each order, since a service may be there and fail all the same.
          if (isAsked) window.addEventListener("online", this.#goOn, { once: true, signal });
          // Without a network the others would only fail, too.
          break;
        }
        if (isRetry) this.#unsent.setAside(id);
      }
    }
    window.api?.meetingRecording.leaveRoom().catch(() => {});
    window.api?.keepAwake(false);
    await this.refreshRecoverableCount();
    const canRetryUpload = failure !== null && !isRetry && belongsHere(failure.meta);
    this.#change({ canRetryUpload });
    if (failure) this.#fail(failure.error, fallback);
    else this.#change({ status: "idle" });
  }

  /** Asks for what has been recorded since the last slice; it is stored like the others. */
  persistPendingOnAppQuit() {
    this.#running?.audio.flush();
  }

  async refreshRecoverableCount() {
    try {
      this.#change({ recoverableCount: await this.#unsent.count() });
    } catch {
      // The count stays what it was.
    }
  }

  #count({ meta, missing }: RecordingUpload) {
    const uploadedParts = meta.confirmedParts.length;
    const pendingParts = missing.length;
    this.#change({ totalParts: uploadedParts + pendingParts, pendingParts, uploadedParts });
  }

  #change(change: Partial<MeetingRecordingSnapshot>) {
    this.#state.set((state) => ({ ...state, ...change }));
  }

  #fail(error: unknown, fallback: string) {
    this.#change({ status: "failed", error: messageOf(error, fallback) });
  }
}

const recorders = new Map<string, DesktopMeetingRecordingService>();

/** Whether a meeting would suffer from the end of this page. */
export const isRecording = () =>
  [...recorders.values()].some(
    (recorder) => !["idle", "failed"].includes(recorder.getSnapshot().status),
  );

/** The recorder of whoever works here. */
export function useMeetingRecorder() {
  const personId = useMember()?.personId ?? "";
  const recorder = recorders.get(personId) ?? new DesktopMeetingRecordingService(personId);
  recorders.set(personId, recorder);
  return recorder;
}
