import { CloudUpload } from "lucide-react";
import { formatApiError } from "@/renderer/client/errors";
import { useLocale } from "@/renderer/i18n/locale";
import { IconButton } from "@/renderer/kit/IconButton";
import { useMeetingRecorder } from "./meetingRecorder";
import { tellFailure } from "./recordingNotices";

/** Stands on every screen as long as the service does not have all the meetings that are over. */
export function UnsentRecordings() {
  const { locale } = useLocale();
  const recorder = useMeetingRecorder();
  const { recoverableCount, isUploading } = recorder.use();
  if (recoverableCount === 0) return null;

  async function send() {
    const failure = await recorder.resumePending();
    if (failure) tellFailure(formatApiError(failure, locale));
  }

  return (
    <IconButton
      label={`有 ${recoverableCount} 条未完成会议，点击恢复上传`}
      busy={isUploading}
      className="animate-late"
      onClick={send}
    >
      <CloudUpload aria-hidden />
    </IconButton>
  );
}
