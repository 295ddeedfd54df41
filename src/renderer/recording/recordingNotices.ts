import { refusalReason } from "@/renderer/client/errors";
import { buildChatPath } from "@/renderer/client/links/inAppPaths";
import { currentMember, subscribeMember } from "@/renderer/client/session/memberScope";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { fillPlaceholders } from "@/renderer/i18n/messageTable";
import { removeToast, toast, toasts } from "@/renderer/kit/toast";
import { getRecordingTexts, type RecordingText } from "./recordingTexts";

/** Whose meetings the notices on the screen tell of. */
let personId = currentMember()?.personId;

// They outlast a sign-out, which may have caused them, but are not for somebody else.
subscribeMember(() => {
  const next = currentMember()?.personId ?? personId;
  if (personId && next !== personId) toasts.set([]);
  personId = next;
});

type Values = Record<string, string | number>;

const textOf = (notice: RecordingText, values: Values = {}) =>
  fillPlaceholders(getRecordingTexts(readStoredLocale())[notice], values);

const shown = new Map<RecordingText, string>();

/** For whoever has just pressed. It stays, since they turn to the meeting and believe that it is recorded. */
export function tellFailure(reason: string) {
  shown.set("failed", toast.error(textOf("failed", { reason }), 0));
}

/** For what the user can learn on coming back: sound is lost, or may be. */
export function warnOfLoss(notice: RecordingText, values?: Values) {
  shown.set(notice, toast.warning(textOf(notice, values), 0));
}

/** For whoever has ended a meeting, or wants one sent. It goes when the service has it. */
export function tellUnsent(failure: unknown) {
  if (failure) warnOfLoss("notSent", { reason: refusalReason(failure) });
}

/** For what is true no longer. */
export function takeBack(notice: RecordingText) {
  removeToast(shown.get(notice) ?? "");
}

/** Whoever is in a meeting looks elsewhere, and would believe that all of it is still recorded. */
export function warnAtOnce(notice: RecordingText) {
  warnOfLoss(notice);
  const ext = { appNotificationId: "", href: buildChatPath(null) };
  void window.api?.showOsNotification({ title: "Zavik Feed", body: textOf(notice), ext });
}
