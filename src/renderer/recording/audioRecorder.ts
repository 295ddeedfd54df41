import { readStoredLocale } from "@/renderer/i18n/locale";
import { getRecordingTexts, type RecordingText } from "./recordingTexts";
import { DEFAULT_MIME_TYPE } from "./recordingUpload";

export const SLICE_MS = 1000;
const OPUS = "audio/webm;codecs=opus";

/**
 * A device to play on, or the process that holds it, would take the recording along when it ends.
 * Without one, sound that is mixed later than this is lost, as on a busy computer; what takes longer
 * than a frame of Opus would blur the times in the recording.
 */
const PLAYED_NOWHERE = { sinkId: { type: "none" }, latencyHint: 0.06 } as AudioContextOptions;

/** The sound of the other people in a call, or why it cannot be had. */
async function openSystemAudio(): Promise<MediaStream | RecordingText> {
  if (window.electron?.process.platform !== "win32") {
    return "noSystemAudio";
  }
  try {
    const display = await navigator.mediaDevices.getDisplayMedia({ video: true, audio: true });
    for (const track of display.getVideoTracks()) track.stop();
    if (display.getAudioTracks().length > 0) return display;
    return "silentSystemAudio";
  } catch {
    return "refusedSystemAudio";
  }
}

function silence(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop();
}

const noMicrophone = () => new Error(getRecordingTexts(readStoredLocale()).noMicrophone);

interface Listeners {
  onSlice(slice: Blob): void;
  /** Nothing can be recorded any more. */
  onBroken(): void;
  /** Whether the system keeps the microphone silent, each time that it changes. */
  onMuted(isMuted: boolean): void;
  /** From now on the microphone is recorded alone. */
  onSystemAudioLost(notice: RecordingText): void;
}

export type AudioRecorder = Awaited<ReturnType<typeof openAudioRecorder>>;

/** Opens the microphone and, where it can be had, the computer's own sound beside it. */
export async function openAudioRecorder() {
  // What can fail comes before the microphone, so that no failure leaves it open.
  const context = new AudioContext(PLAYED_NOWHERE);
  const mixed = context.createMediaStreamDestination();
  const mimeType = MediaRecorder.isTypeSupported(OPUS) ? OPUS : undefined;
  const recorder = new MediaRecorder(mixed.stream, { mimeType });
  const sources: MediaStream[] = [];
  let ended: Promise<unknown> = Promise.resolve();
  let closed: Promise<void> | undefined;
  let listeners: Listeners | undefined;
  let isBroken = false;
  let microphoneTrack: MediaStreamTrack | undefined;
  let isMuted = false;
  /** Why the computer's own sound is missing. */
  let systemAudioNotice: RecordingText | null = null;

  function add(source: MediaStream) {
    sources.push(source);
    context.createMediaStreamSource(source).connect(mixed);
  }

  /** One that is pulled out leaves its place to whichever the computer has then. */
  async function addMicrophone() {
    const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
    if (closed) return silence(microphone);
    add(microphone);
    microphoneTrack = microphone.getTracks()[0];
    microphoneTrack?.addEventListener("ended", () => {
      addMicrophone().catch(() => {
        isBroken = true;
        if (!closed) listeners?.onBroken();
      });
    });
  }

  /** It ends with the device that the computer plays on, as when headphones are plugged in. */
  async function addSystemAudio() {
    const system = await openSystemAudio();
    if (typeof system === "string") {
      systemAudioNotice = system;
      if (!closed) listeners?.onSystemAudioLost(system);
      return;
    }
    if (closed) return silence(system);
    add(system);
    system.getAudioTracks()[0]?.addEventListener("ended", addSystemAudio);
  }

  async function close() {
    if (recorder.state !== "inactive") recorder.stop();
    await ended;
    for (const stream of [...sources, mixed.stream]) silence(stream);
    await context.close();
  }

  await addMicrophone().catch(async () => {
    await context.close();
    throw noMicrophone();
  });
  await addSystemAudio();

  return {
    mimeType: mimeType ?? DEFAULT_MIME_TYPE,
    systemAudioNotice: () => systemAudioNotice,

    start(told: Listeners) {
      if (isBroken) throw noMicrophone();
      listeners = told;
      recorder.addEventListener("dataavailable", ({ data }) => {
        if (data.size > 0) told.onSlice(data);
        if (closed || isMuted === (microphoneTrack?.muted ?? false)) return;
        isMuted = !isMuted;
        told.onMuted(isMuted);
      });
      recorder.addEventListener("error", told.onBroken);
      ended = new Promise((resolve) => recorder.addEventListener("stop", resolve));
      recorder.start(SLICE_MS);
    },
    /** By the clock of the sound, which stands still while the computer sleeps. */
    soundMs: () => context.currentTime * 1000,
    /** Hands over what has been recorded since the last slice. */
    flush: () => recorder.requestData(),
    pause: () => recorder.pause(),
    resume: () => recorder.resume(),

    /** Settles when the last slice has been handed over and nothing listens any more. */
    close() {
      closed ??= close();
      return closed;
    },
  };
}
