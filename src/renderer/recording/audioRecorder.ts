import { DEFAULT_MIME_TYPE } from "./recordingUpload";

const SLICE_MS = 1000;
const OPUS = "audio/webm;codecs=opus";

/** A device to play on, or the process that holds it, would take the recording along when it ends. */
const PLAYED_NOWHERE = { sinkId: { type: "none" } } as AudioContextOptions;

/** The sound of the other people in a call, or a text that says why it cannot be had. */
async function openSystemAudio(): Promise<MediaStream | string> {
  if (window.electron?.process.platform !== "win32") {
    return "当前平台不支持系统音频，已降级为仅麦克风录音。";
  }
  try {
    const display = await navigator.mediaDevices.getDisplayMedia({ video: true, audio: true });
    for (const track of display.getVideoTracks()) track.stop();
    if (display.getAudioTracks().length > 0) return display;
    return "Windows 系统音频不可用，已降级为仅麦克风录音。";
  } catch {
    return "Windows 系统音频未启用，已降级为仅麦克风录音。";
  }
}

function silence(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop();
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

  function add(source: MediaStream) {
    sources.push(source);
    context.createMediaStreamSource(source).connect(mixed);
  }

  /** One that is pulled out leaves its place to whichever the computer has then. */
  async function addMicrophone() {
    const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
    if (closed) return silence(microphone);
    add(microphone);
    microphone.getTracks()[0]?.addEventListener("ended", () => {
      addMicrophone().catch(() => recorder.dispatchEvent(new Event("error")));
    });
  }

  async function close() {
    if (recorder.state !== "inactive") recorder.stop();
    await ended;
    for (const stream of [...sources, mixed.stream]) silence(stream);
    await context.close();
  }

  await addMicrophone().catch(async () => {
    await context.close();
    throw new Error("无法使用麦克风，请在系统设置中检查权限。");
  });
  const system = await openSystemAudio();
  const systemAudio = typeof system !== "string";
  if (systemAudio) add(system);

  return {
    mimeType: mimeType ?? DEFAULT_MIME_TYPE,
    systemAudio,
    systemAudioNotice: systemAudio ? null : system,

    start(onSlice: (slice: Blob) => void, onError: () => void) {
      recorder.addEventListener("dataavailable", ({ data }) => {
        if (data.size > 0) onSlice(data);
      });
      recorder.addEventListener("error", onError);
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
