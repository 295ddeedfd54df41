import { Blob } from "node:buffer";
import { vi } from "vitest";

const stream = { getTracks: () => [], getVideoTracks: () => [], getAudioTracks: () => [] };

/** Gives a test's page a microphone that hears what the test says. */
export function installTestMicrophone() {
  let recorder: TestRecorder | undefined;
  let isOpen = false;
  let isMissing = false;
  let track = new EventTarget();
  let played: EventTarget[] = [];
  let currentTime = 0;
  const stop = () => {
    isOpen = false;
  };

  class TestRecorder extends EventTarget {
    static isTypeSupported = () => true;
    state = "inactive";
    start() {
      this.state = "recording";
      recorder = this;
    }
    hear(sound: string) {
      const data = new Blob([sound], { type: "audio/webm;codecs=opus" });
      this.dispatchEvent(Object.assign(new Event("dataavailable"), { data }));
    }
    stop() {
      this.state = "inactive";
      this.hear("the rest");
      this.dispatchEvent(new Event("stop"));
    }
  }

  class TestAudioContext {
    get currentTime() {
      return currentTime;
    }
    createMediaStreamDestination = () => ({ stream });
    createMediaStreamSource = () => ({ connect: () => {} });
    close = async () => {};
  }

  // The store of a test keeps only Node's own.
  vi.stubGlobal("Blob", Blob);
  vi.stubGlobal("MediaRecorder", TestRecorder);
  vi.stubGlobal("AudioContext", TestAudioContext);
  Object.defineProperty(navigator, "mediaDevices", {
    configurable: true,
    value: {
      async getUserMedia() {
        isOpen = !isMissing;
        isMissing = false;
        if (!isOpen) throw new Error("Requested device not found");
        track = Object.assign(new EventTarget(), { stop });
        return { ...stream, getTracks: () => [track] };
      },
    },
  });

  return {
    isOpen: () => isOpen,
    /** The next look for a microphone finds another one, or none. */
    pullOut(hasOther: boolean) {
      isOpen = false;
      isMissing = !hasOther;
      track.dispatchEvent(new Event("ended"));
    },
    /** By a key of the computer, say. */
    mute: (muted: boolean) => Object.assign(track, { muted }),
    /** As many seconds as one part of a recording has. */
    hear(sound: string) {
      for (let second = 0; second < 10; second++) {
        currentTime += 1;
        recorder?.hear(sound);
      }
    },
    /** How many audio tracks the computer's own sound has, or null when the system refuses it. */
    playOnComputer(tracks: number | null) {
      const getDisplayMedia = async () => {
        if (tracks === null) throw new Error("Permission denied");
        played = Array.from({ length: tracks }, () => new EventTarget());
        return { ...stream, getAudioTracks: () => played };
      };
      Object.assign(navigator.mediaDevices, { getDisplayMedia });
      for (const earlier of played) earlier.dispatchEvent(new Event("ended"));
    },
  };
}
