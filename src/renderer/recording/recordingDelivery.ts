import { currentMember } from "@/renderer/client/session/memberScope";
import { missingMs } from "./recordedParts";
import { takeBack, warnOfLoss } from "./recordingNotices";
import { type RecordingUpload, sendRecording } from "./recordingUpload";

const FIRST_PAUSE_MS = 1000;
/** The service tells of its return. Storage that fails by itself does not. */
const LONGEST_PAUSE_MS = 5 * 60_000;

/**
 * Brings one person's recordings to the service, the oldest first, also while the next one is made.
 * What fails is sent again with the next part, when the connection is back, and after ever longer pauses.
 */
export function createRecordingDelivery(personId: string, onChange: () => void) {
  let uploads: RecordingUpload[] = [];
  let round: Promise<unknown> | undefined;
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

  /** Answers why something could not be sent. */
  async function sendAll() {
    let failure: unknown;
    for (const upload of uploads) {
      try {
        if (await sendRecording(upload, onChange)) drop(upload);
      } catch (error) {
        failure ??= error;
        warnOfDanger(upload);
      }
    }
    return failure;
  }

  async function makeRounds() {
    clearTimeout(nextTry);
    let failure: unknown;
    while (isCalled) {
      isCalled = false;
      failure = await sendAll();
    }
    round = undefined;
    onChange();
    if (failure === undefined) {
      pauseMs = FIRST_PAUSE_MS;
    } else {
      nextTry = setTimeout(send, pauseMs);
      pauseMs = Math.min(2 * pauseMs, LONGEST_PAUSE_MS);
    }
    return failure;
  }

  /** Settles when all has been tried, and answers why something is still here. */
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
    unsentCount: () => uploads.filter(({ isGrowing }) => !isGrowing).length,
    isSending: () => round !== undefined,
  };
}
