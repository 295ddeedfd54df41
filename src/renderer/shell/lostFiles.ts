import { readStoredLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
import { hasUnsavedText } from "@/renderer/kit/leaving";
import { isRecording } from "@/renderer/recording/meetingRecorder";

const getLostFileMessages = messageTable(
  { waits: "这一部分暂时无法显示。请先保存正在写的内容，并结束会议录音，稍后再试一次。" },
  {
    waits:
      "This part cannot be shown right now. Save what you are writing, end the meeting recording, and try again in a moment.",
  },
);

/** A page that has come anew so recently would be followed by one that finds no more. */
const YOUNG_MS = 10_000;

let isGoing = false;

/** Whether the page goes, so that nobody needs to hear of what it has not found. */
export const isPageGoing = () => isGoing;

function hasJustComeAnew() {
  const [entry] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  return entry?.type === "reload" && performance.now() < YOUNG_MS;
}

/**
 * When Chromium's network process ends, which a system without memory does first, the page finds none
 * of its own files any more, be it a screen, an editor or a formula. A new page does.
 */
export function followLostFiles() {
  window.addEventListener("vite:preloadError", ({ payload }) => {
    if (isGoing) return;
    if (hasJustComeAnew() || hasUnsavedText() || isRecording()) {
      payload.message = getLostFileMessages(readStoredLocale()).waits;
      return;
    }
    isGoing = true;
    window.location.reload();
  });
}
