import {
  createMeetingRecording,
  type RecordingOwner,
} from "@/renderer/client/chats/meetingRecordings";
import { isRetryableDesktopFetchError } from "@/renderer/client/errors";
import { buildChatPath } from "@/renderer/client/links/inAppPaths";
import { currentMember, subscribeMember, useMember } from "@/renderer/client/session/memberScope";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
import { createStore } from "@/renderer/kit/store";
import { toast } from "@/renderer/kit/toast";
import { type AudioRecorder, openAudioRecorder } from "./audioRecorder";
import { collectParts } from "./recordedParts";
import { type MeetingRecordingSnapshot, recorderAtRest } from "./recordingSnapshot";
import { getLocalMeta, type LocalRecordingChunk, type LocalRecordingMeta } from "./recordingStore";
import {
  finishRecordingUpload,
  loadRecordingUpload,
  type RecordingUpload,
  uploadPart,
} from "./recordingUpload";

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

const getRecordingMessages = messageTable(
  {
    onlyInMemory:
      "磁盘已满，服务也无法连接：会议录音暂时只在内存中。请腾出磁盘空间，上传完成前不要退出客户端。",
    incomplete: "会议录音已上传，但缺少其中一部分：客户端退出时，磁盘和服务都没有保存它。",
    brokenOff: "会议录音已中断，此前录下的内容已保留。要继续录音，请重新开始。",
  },
  {
    onlyInMemory:
      "The disk is full and the service cannot be reached, so the recording is only in memory. Free some space, and do not quit before it has been uploaded.",
    incomplete:
      "The recording has been uploaded without a part of it, which neither the disk nor the service had when the client ended.",
    brokenOff:
      "The meeting recording has broken off. What was recorded before is kept; to go on, start again.",
  },
);

const messageOf = (error: unknown, fallback: string) =>
  (error instanceof Error && error.message) || fallback;

/** Where somebody works, a recording of another organisation is out of place. */
const belongsHere = ({ organizationId }: RecordingOwner) =>
  organizationId === undefined || organizationId === currentMember()?.organizationId;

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
  /** Recordings whose upload has failed in this window. */
  readonly #unfinished = new Map<string, RecordingUpload>();
  /** Those that the service has refused twice: the next start offers them again. */
  readonly #setAside = new Set<string>();

  constructor(readonly personId: string) {
    window.api?.meetingRecording.onAppQuit(() => this.persistPendingOnAppQuit());
    subscribeMember(() => this.#followMember());
    void this.refreshRecoverableCount();
    void this.#lookForBreak();
  }

  async #lookForBreak() {
    const stored = await getLocalMeta(this.personId).catch(() => []);
    const latest = Date.now() - JUST_NOW_MS;
    if (stored.some((meta) => !meta.isEnded && meta.updatedAt > latest)) this.#tellOfBreak();
  }

  /** Whoever is in a meeting looks elsewhere, and would believe that it is still recorded. */
  #tellOfBreak() {
    const { brokenOff } = getRecordingMessages(readStoredLocale());
    toast.warning(brokenOff, 0);
    const ext = { appNotificationId: "", href: buildChatPath(null) };
    void window.api?.showOsNotification({ title: "Zavik Feed", body: brokenOff, ext });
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
    this.#unfinished.set(upload.meta.id, upload);
    await audio.close();
    window.api?.meetingRecording.leaveRoom().catch(() => {});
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
      audio.start(
        (slice) => {
          parts.take(slice);
          this.#count(upload);
        },
        () => this.#endBroken(),
      );
      window.api?.meetingRecording.takeRoom().catch(() => {});
      this.#running = { audio, upload, startedAt: performance.now(), stored: parts.stored };
      const { systemAudio, systemAudioNotice } = audio;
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
      captureSource: audio.systemAudio ? "MIXED" : "MICROPHONE",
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
        if (!isStored) this.#warnOfLoss(upload);
      }
      this.#count(upload);
    });
  }

  /** Neither the disk nor the service takes the sound, which would end with the client. */
  #warnOfLoss(upload: RecordingUpload) {
    if (this.#endangered === upload) return;
    this.#endangered = upload;
    toast.warning(getRecordingMessages(readStoredLocale()).onlyInMemory, 0);
  }

  /** The recorder has given up by itself; what it has recorded is kept. */
  async #endBroken() {
    this.#tellOfBreak();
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
    const stored = await getLocalMeta(this.personId).catch(() => []);
    const left = stored.filter((meta) => meta.completionPending && !this.#unfinished.has(meta.id));
    const uploads = [
      ...this.#unfinished.values(),
      ...(await Promise.all(left.map(loadRecordingUpload))),
    ];
    const { status } = this.getSnapshot();
    if (status !== "idle" && status !== "failed") return;
    await this.#finish(
      uploads.filter(({ meta }) => belongsHere(meta)),
      "Unable to resume desktop meeting recording",
      isAsked,
    );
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
        this.#unfinished.delete(id);
        if (meta.confirmedParts.length < meta.totalParts) {
          toast.warning(getRecordingMessages(readStoredLocale()).incomplete, 0);
        }
      } catch (error) {
        this.#unfinished.set(id, upload);
        failure ??= { error, meta };
        if (isRetryableDesktopFetchError(error)) {
          const { signal } = this.#stay;
          // Once for each order, since a service may be there and fail all the same.
          if (isAsked) window.addEventListener("online", this.#goOn, { once: true, signal });
          // Without a network the others would only fail, too.
          break;
        }
        if (isRetry) this.#setAside.add(id);
      }
    }
    window.api?.meetingRecording.leaveRoom().catch(() => {});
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
      const stored = (await getLocalMeta(this.personId)).filter((meta) => meta.completionPending);
      // A full disk has taken nothing of some.
      const left = [...stored, ...[...this.#unfinished.values()].map(({ meta }) => meta)];
      const pending = left.filter((meta) => !this.#setAside.has(meta.id) && belongsHere(meta));
      this.#change({ recoverableCount: new Set(pending.map(({ id }) => id)).size });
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
