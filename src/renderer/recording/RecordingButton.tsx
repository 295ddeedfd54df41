import { Mic, MicOff } from "lucide-react";
import { formatApiError } from "@/renderer/client/errors";
import { type AppLocale, useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { say } from "@/renderer/kit/spoken";
import { useMeetingRecorder } from "./meetingRecorder";
import { tellFailure, tellUnsent } from "./recordingNotices";
import { isUnderWay, type MeetingRecordingSnapshot } from "./recordingSnapshot";
import { getRecordingTexts } from "./recordingTexts";

function describe(snapshot: MeetingRecordingSnapshot, locale: AppLocale) {
  const { status, error, isMuted, systemAudioNotice } = snapshot;
  const text = getRecordingTexts(locale);
  if (status === "failed") return error ? formatApiError(new Error(error), locale) : text.tryAgain;
  return text[isMuted ? "muted" : (systemAudioNotice ?? "about")];
}

interface RecordingButtonProps {
  sessionId?: string | null;
  /** No recording begins here. */
  endsOnly?: boolean;
  disabled?: boolean;
}

/** Records a meeting. Every pane shows the one recorder of the window. */
export function RecordingButton(props: RecordingButtonProps) {
  const { sessionId = null, endsOnly = false, disabled = false } = props;
  const { locale } = useLocale();
  const recorder = useMeetingRecorder();
  const snapshot = recorder.use();
  const { status } = snapshot;
  const isOn = isUnderWay(snapshot);
  if (endsOnly && !isOn) return null;

  async function press() {
    if (recorder.hasJustTurned()) return;
    if (isOn) {
      // This button goes with the recording, so nobody would hear it change.
      if (endsOnly) say(getRecordingTexts(locale).ended);
      return tellUnsent(await recorder.stop());
    }
    await recorder.start(sessionId);
    const outcome = recorder.getSnapshot();
    if (outcome.status === "failed") tellFailure(describe(outcome, locale));
  }

  return (
    <IconButton
      label={describe(snapshot, locale)}
      aria-label={getRecordingTexts(locale).name}
      aria-description={describe(snapshot, locale)}
      aria-pressed={isOn}
      busy={status === "starting"}
      // Whatever the chat is doing, a running recording can be ended.
      disabled={disabled && !isOn}
      className={cn(
        isOn && "bg-destructive/10 text-destructive hover:bg-destructive/20 hover:text-destructive",
        status === "starting" && "aria-disabled:opacity-100",
      )}
      onClick={press}
    >
      {snapshot.isMuted ? (
        <MicOff aria-hidden />
      ) : (
        <Mic aria-hidden className={cn(status === "recording" && "animate-breathe")} />
      )}
    </IconButton>
  );
}
