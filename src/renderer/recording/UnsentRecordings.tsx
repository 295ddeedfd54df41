import { CloudUpload } from "lucide-react";
import { useLocale } from "@/renderer/i18n/locale";
import { fillPlaceholders } from "@/renderer/i18n/messageTable";
import { IconButton } from "@/renderer/kit/IconButton";
import { useMeetingRecorder } from "./meetingRecorder";
import { tellUnsent } from "./recordingNotices";
import { getRecordingTexts } from "./recordingTexts";

/** Stands on every screen as long as the service does not have all the meetings that are over. */
export function UnsentRecordings() {
  const { locale } = useLocale();
  const recorder = useMeetingRecorder();
  const { recoverableCount, isUploading } = recorder.use();
  if (recoverableCount === 0) return null;
  const label = getRecordingTexts(locale)[isUploading ? "sending" : "unsent"];

  return (
    <IconButton
      label={fillPlaceholders(label, { count: recoverableCount })}
      busy={isUploading}
      className="animate-late aria-disabled:opacity-100"
      onClick={async () => tellUnsent(await recorder.resumePending())}
    >
      <CloudUpload aria-hidden />
    </IconButton>
  );
}
