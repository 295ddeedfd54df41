import { getEventDetailCopy } from "@/renderer/i18n/event";
import type { AppLocale } from "@/renderer/i18n/locale";

/** What the client has no word for stays as it is written. */
export function approvalStatusLabel(locale: AppLocale, status: string | null) {
  const text = getEventDetailCopy(locale);
  const labels: Record<string, string> = {
    PENDING: text.approvalPending,
    CHANGES_REQUESTED: text.approvalChangesRequested,
    APPROVED: text.approvalApproved,
    REJECTED: text.approvalRejected,
  };
  return status ? (labels[status] ?? status) : null;
}

export function approvalActionLabel(locale: AppLocale, action: string) {
  const text = getEventDetailCopy(locale);
  const labels: Record<string, string> = {
    APPROVE: text.approve,
    REJECT: text.reject,
    REQUEST_CHANGES: text.requestChanges,
  };
  return labels[action] ?? action;
}
