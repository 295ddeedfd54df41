import { CloudUpload, Mic } from "lucide-react";
import { formatApiError } from "@/renderer/client/errors";
import { type AppLocale, useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { useMeetingRecorder } from "./meetingRecorder";
import { tellFailure } from "./recordingNotices";
import { type MeetingRecordingSnapshot, nextRecordingStep } from "./recordingSnapshot";

function describe(snapshot: MeetingRecordingSnapshot, locale: AppLocale) {
  const { status, error, recoverableCount, systemAudioNotice } = snapshot;
  if (status === "failed") {
    return error ? formatApiError(new Error(error), locale) : "录音失败，点击重试";
  }
  if (status === "idle" && recoverableCount > 0) {
    return `有 ${recoverableCount} 条未完成会议，点击恢复上传`;
  }
  return systemAudioNotice ?? "会议录音（Windows 可混合系统音频）";
}

interface RecordingButtonProps {
  sessionId?: string | null;
  /** No recording begins here. One that runs shows until the service has it. */
  endsOnly?: boolean;
  disabled?: boolean;
}

/** Records a meeting. Every pane shows the one recorder of the window. */
export function RecordingButton(props: RecordingButtonProps) {
  const { sessionId = null, endsOnly = false, disabled = false } = props;
  const { locale } = useLocale();
  const recorder = useMeetingRecorder();
  const snapshot = recorder.use();
  const step = nextRecordingStep(snapshot);
  const busy = snapshot.status === "starting" || snapshot.status === "uploading";
  const isOver = snapshot.status === "idle" || (snapshot.status === "failed" && step === "start");
  if (endsOnly && isOver) return null;

  async function press() {
    if (recorder.hasJustBegun()) return;
    if (step === "stop") await recorder.stop();
    else if (step === "upload") await recorder.resumePending();
    else await recorder.start(sessionId);
    const outcome = recorder.getSnapshot();
    if (outcome.status === "failed") tellFailure(describe(outcome, locale));
  }

  return (
    <IconButton
      label={describe(snapshot, locale)}
      aria-label="会议录音"
      aria-description={describe(snapshot, locale)}
      aria-pressed={step === "stop"}
      busy={busy}
      // Whatever the chat is doing, a running recording can be ended.
      disabled={disabled && step !== "stop"}
      className={cn(
        snapshot.status === "failed" && "text-destructive",
        step === "stop" &&
          "bg-destructive/10 text-destructive hover:bg-destructive/20 hover:text-destructive",
        busy && "aria-disabled:opacity-100",
      )}
      onClick={press}
    >
      {step === "upload" ? (
        <CloudUpload aria-hidden />
      ) : (
        <Mic aria-hidden className={cn(snapshot.status === "recording" && "animate-breathe")} />
      )}
    </IconButton>
  );
}
