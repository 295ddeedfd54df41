import { createMeetingRecording } from "@/renderer/client/chats/meetingRecordings";
import { subscribeReturn } from "@/renderer/client/connection";
import { currentMember, subscribeMember, useMember } from "@/renderer/client/session/memberScope";
import { createStore } from "@/renderer/kit/store";
import { type AudioRecorder, openAudioRecorder } from "./audioRecorder";
import { collectParts } from "./recordedParts";
import { createRecordingDelivery } from "./recordingDelivery";
import { takeBack, warnAtOnce } from "./recordingNotices";
import { type MeetingRecordingSnapshot, recorderAtRest } from "./recordingSnapshot";
import { loadUnfinishedRecordings, type RecordingUpload } from "./recordingUpload";

/** A second click that comes sooner belongs to the first one. */
const DOUBLE_CLICK_MS = 1000;

/** What is no older has run until the page before this one ended. */
const JUST_NOW_MS = 60_000;

interface RunningRecording {
  audio: AudioRecorder;
  upload: RecordingUpload;
  parts: ReturnType<typeof collectParts>;
}

/**
 * Records one person's meetings in parts. Each part is stored on this computer, sent to the service
 * as soon as it takes it, and kept until the service has the whole recording. What fails shows in the
 * snapshot; only where sound may be lost or is, a notice says so.
 */
export class DesktopMeetingRecordingService {
  readonly #state = createStore(recorderAtRest);
  readonly subscribe = this.#state.subscribe;
  readonly getSnapshot = this.#state.get;
  readonly use = this.#state.use;

  /** Ends when the person signs out. */
  #stay = new AbortController();
  #running: RunningRecording | null = null;
  /** The one that the snapshot tells of. */
  #latest: RecordingUpload | null = null;
  /** When a recording has begun or ended, by the clock that nobody sets. */
  #turnedAt = Number.NEGATIVE_INFINITY;
  readonly #delivery: ReturnType<typeof createRecordingDelivery>;

  constructor(readonly personId: string) {
    this.#delivery = createRecordingDelivery(personId, () => this.#count());
    window.api?.meetingRecording.onAppQuit(() => this.persistPendingOnAppQuit());
    subscribeReturn(this.#delivery.send);
    subscribeMember(() => this.#followMember());
    void this.#takeUp();
  }

  /** Goes on with what earlier windows have left. */
  async #takeUp() {
    const left = await loadUnfinishedRecordings(this.personId).catch(() => []);
    const latest = Date.now() - JUST_NOW_MS;
    if (left.some(({ meta }) => !meta.isEnded && meta.updatedAt > latest)) warnAtOnce("brokenOff");
    this.#delivery.add(...left);
    await this.#delivery.send();
  }

  #followMember() {
    if (currentMember()?.personId !== this.personId) {
      this.#stay.abort();
      // Nobody could end it, or see that it runs. What there is waits for its person.
      this.#breakOff();
      return;
    }
    if (this.#stay.signal.aborted) this.#stay = new AbortController();
    if (this.getSnapshot().status === "failed") this.#change({ status: "idle", error: null });
    void this.#delivery.send();
  }

  async start(sessionId: string | null) {
    const { status } = this.getSnapshot();
    if (status !== "idle" && status !== "failed") return;
    takeBack("failed");
    takeBack("brokenOff");
    this.#latest = null;
    this.#state.set({ ...recorderAtRest, status: "starting" });
    this.#count();
    const { signal } = this.#stay;
    let audio: AudioRecorder | undefined;
    // In a call people mute themselves again and again. After the first time, the button's sign will do.
    let isMuteTold = false;
    try {
      audio = await openAudioRecorder();
      signal.addEventListener("abort", audio.close);
      signal.throwIfAborted();
      const upload = await this.#announce(audio, sessionId);
      signal.throwIfAborted();
      const parts = collectParts(upload, audio, this.#delivery.send);
      audio.start({
        onSlice: parts.take,
        onBroken: () => {
          this.#breakOff();
          this.#fail(null, "Desktop meeting recording failed");
        },
        onMuted: (isMuted) => {
          this.#change({ isMuted });
          if (!isMuted) takeBack("muted");
          else if (!isMuteTold) warnAtOnce("muted");
          isMuteTold = true;
        },
        onSystemAudioLost: (systemAudioNotice) => {
          this.#change({ systemAudio: false, systemAudioNotice });
          warnAtOnce("microphoneAlone");
        },
      });
      window.api?.meetingRecording.takeRoom().catch(() => {});
      // In a meeting nobody touches it for long.
      window.api?.keepAwake(true);
      this.#delivery.add(upload);
      this.#running = { audio, upload, parts };
      this.#latest = upload;
      this.#turnedAt = performance.now();
      const systemAudioNotice = audio.systemAudioNotice();
      const systemAudio = systemAudioNotice === null;
      this.#change({ status: "recording", id: upload.meta.id, systemAudio, systemAudioNotice });
    } catch (error) {
      void audio?.close();
      if (signal.aborted) this.#change({ status: "idle" });
      else this.#fail(error, "Unable to start desktop meeting recording");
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
    return { meta, missing: [], isGrowing: true, unstored: new Set() };
  }

  /** Ends it by itself; what has been recorded is kept. */
  #breakOff() {
    if (!this.#running) return;
    warnAtOnce("brokenOff");
    void this.stop();
  }

  /** Whether a press on its button may still be part of the one that has begun or ended it. */
  hasJustTurned() {
    return performance.now() - this.#turnedAt < DOUBLE_CLICK_MS;
  }

  /** Settles when the service has it or, for now, does not take it, and answers why. */
  async stop() {
    const running = this.#running;
    if (!running) return;
    const { audio, upload, parts } = running;
    this.#running = null;
    this.#turnedAt = performance.now();
    upload.meta.isEnded = true;
    const { status, isMuted, systemAudio, systemAudioNotice } = recorderAtRest;
    const { durationMs } = upload.meta;
    this.#change({ status, isMuted, systemAudio, systemAudioNotice, durationMs });
    takeBack("muted");
    takeBack("microphoneAlone");
    await audio.close();
    await parts.end();
    await this.#delivery.send();
    if (!this.#running) {
      window.api?.meetingRecording.leaveRoom().catch(() => {});
      window.api?.keepAwake(false);
    }
    return upload.failure;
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

  /** Sends at once what waits for a better moment, and answers why some of it still does. */
  async resumePending() {
    await this.#delivery.send();
    return this.#delivery.unsent().find(({ failure }) => failure)?.failure;
  }

  /** Asks for what has been recorded since the last slice; it is stored like the others. */
  persistPendingOnAppQuit() {
    this.#running?.audio.flush();
  }

  #count() {
    const { meta } = this.#latest ?? {};
    const totalParts = meta?.totalParts ?? 0;
    const uploadedParts = meta?.confirmedParts.length ?? 0;
    this.#change({
      totalParts,
      uploadedParts,
      pendingParts: totalParts - uploadedParts,
      recoverableCount: this.#delivery.unsent().length,
      isUploading: this.#delivery.isSending(),
    });
  }

  #change(change: Partial<MeetingRecordingSnapshot>) {
    this.#state.set((state) => ({ ...state, ...change }));
  }

  #fail(error: unknown, fallback: string) {
    const message = error instanceof Error && error.message;
    this.#change({ status: "failed", error: message || fallback });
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
