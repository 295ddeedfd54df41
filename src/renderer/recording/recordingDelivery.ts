import { currentMember } from "@/renderer/client/session/memberScope";
import { missingMs } from "./recordedParts";
import { takeBack, warnOfLoss } from "./recordingNotices";
import { type RecordingUpload, sendRecording } from "./recordingUpload";

const FIRST_PAUSE_MS = 1000;
/** For what is refused, and for storage, which does not tell of its return. */
const LONGEST_PAUSE_MS = 2 * 60_000;

/**
 * Brings one person's recordings to the service, the oldest first, also while the next one is made.
 * What fails is sent again with the next part, when the connection is back, and after ever longer pauses.
 */
export function createRecordingDelivery(personId: string, onChange: () => void) {
  let uploads: RecordingUpload[] = [];
  let round: Promise<void> | undefined;
  let isCalled = false;
  let pauseMs = FIRST_PAUSE_MS;
  let nextTry: ReturnType<typeof setTimeout> | undefined;
  /** The last one that the user was told to be at risk. */
  let endangered: RecordingUpload | undefined;

  /** Neither the disk nor the service takes the sound, which would end with the client. */
  function warnOfDanger(upload: RecordingUpload) {
    const isAtRisk = upload.missing.some(({ partNo }) => upload.unstored.has(partNo));
    if (!isAtRisk || endangered === upload) return;
    endangered = upload;
    warnOfLoss("onlyInMemory");
  }

  function drop(upload: RecordingUpload) {
    uploads = uploads.filter((other) => other !== upload);
    if (endangered === upload) takeBack("onlyInMemory");
    takeBack("notSent");
    const seconds = Math.round(missingMs(upload.meta) / 1000);
    if (seconds > 0) warnOfLoss("incomplete", { seconds });
  }

  async function sendAll() {
    for (const upload of uploads) {
      try {
        const isWhole = await sendRecording(upload, onChange);
        upload.failure = undefined;
        if (isWhole) drop(upload);
      } catch (error) {
        upload.failure = error;
        warnOfDanger(upload);
      }
    }
  }

  async function makeRounds() {
    clearTimeout(nextTry);
    while (isCalled) {
      isCalled = false;
      await sendAll();
    }
    round = undefined;
    onChange();
    if (uploads.some(({ failure }) => failure)) {
      nextTry = setTimeout(send, pauseMs);
      pauseMs = Math.min(2 * pauseMs, LONGEST_PAUSE_MS);
    } else {
      pauseMs = FIRST_PAUSE_MS;
    }
  }

  /** Settles when all has been tried. */
  async function send() {
    if (currentMember()?.personId !== personId) return;
    isCalled = true;
    round ??= makeRounds();
    onChange();
    return round;
  }

  return {
    send,
    add(...more: RecordingUpload[]) {
      uploads.push(...more);
    },
    /** Those that are over, but not at the service. */
    unsent: () => uploads.filter(({ isGrowing }) => !isGrowing),
    isSending: () => round !== undefined,
  };
}
