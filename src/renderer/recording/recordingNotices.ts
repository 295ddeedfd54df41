import { buildChatPath } from "@/renderer/client/links/inAppPaths";
import { currentMember, subscribeMember } from "@/renderer/client/session/memberScope";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { fillPlaceholders, messageTable } from "@/renderer/i18n/messageTable";
import { removeToast, toast, toasts } from "@/renderer/kit/toast";

const getRecordingNotices = messageTable(
  {
    failed: "会议录音：",
    onlyInMemory:
      "磁盘已满，服务也无法连接：会议录音暂时只在内存中。请腾出磁盘空间，上传完成前不要退出客户端。",
    incomplete: "会议录音已上传，但缺少约 {seconds} 秒：当时没能录下，或没能保存。",
    brokenOff: "会议录音已中断，此前录下的内容已保留。要继续录音，请重新开始。",
    microphoneAlone:
      "会议录音里不再有电脑播放的声音，只录麦克风。要录下其他人的声音，请重新开始录音。",
    muted: "麦克风在系统中已静音，会议录音录不到它的声音，直到取消静音。",
  },
  {
    failed: "Meeting recording: ",
    onlyInMemory:
      "The disk is full and the service cannot be reached, so the recording is only in memory. Free some space, and do not quit before it has been uploaded.",
    incomplete:
      "The meeting recording has been uploaded, but about {seconds} seconds of it are missing: they could not be recorded, or not be kept.",
    brokenOff:
      "The meeting recording has broken off. What was recorded before is kept; to go on, start again.",
    microphoneAlone:
      "The meeting recording no longer has the computer's own sound, only the microphone. To record the others, start again.",
    muted:
      "The microphone is muted in the system. Until that ends, the meeting recording hears nothing from it.",
  },
);

type RecordingNotice = keyof ReturnType<typeof getRecordingNotices>;

/** Whose meetings the notices on the screen tell of. */
let personId = currentMember()?.personId;

// They outlast a sign-out, which may have caused them, but are not for somebody else.
subscribeMember(() => {
  const next = currentMember()?.personId ?? personId;
  if (next !== personId) toasts.set([]);
  personId = next;
});

/** For whoever has just pressed. It stays, since a red microphone alone would look like a recording. */
export function tellFailure(reason: string) {
  toast.error(getRecordingNotices(readStoredLocale()).failed + reason, 0);
}

const shown = new Map<RecordingNotice, string>();

/** For what the user can learn on coming back: sound is lost, or may be. */
export function warnOfLoss(notice: RecordingNotice, values: Record<string, number> = {}) {
  const text = fillPlaceholders(getRecordingNotices(readStoredLocale())[notice], values);
  shown.set(notice, toast.warning(text, 0));
}

/** For what is true no longer. */
export function takeBack(notice: RecordingNotice) {
  removeToast(shown.get(notice) ?? "");
}

/** Whoever is in a meeting looks elsewhere, and would believe that all of it is still recorded. */
export function warnAtOnce(notice: RecordingNotice) {
  warnOfLoss(notice);
  const body = getRecordingNotices(readStoredLocale())[notice];
  const ext = { appNotificationId: "", href: buildChatPath(null) };
  void window.api?.showOsNotification({ title: "Zavik Feed", body, ext });
}
