import type { PendingDesktopLocalApproval } from "@/bridge/approvals";
import { formatApiError } from "@/renderer/client/errors";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
import { toast } from "@/renderer/kit/toast";
import { removeDesktopLocalApproval, setDesktopLocalApprovalBusy } from "./localApprovals";
import { addShellAllowlistPrefixAndSync } from "./shellAllowlist";

const getAnswerMessages = messageTable(
  {
    gone: "这条请求已经失效，不再等待你的答复。",
    late: "这条请求此前已答复，以那次答复为准。",
  },
  {
    gone: "This request no longer waits for an answer.",
    late: "This request was answered before. That answer counts.",
  },
);

/** The host, or the service behind it, has given up waiting. */
const NO_LONGER_KNOWN = /Unknown approval request|approval decide failed \(404\)/;

export async function resolveLocalApproval(
  { requestId }: PendingDesktopLocalApproval,
  approved: boolean,
  prepare?: () => Promise<unknown>,
) {
  const host = window.api?.localExecutor;
  if (!host) return;
  setDesktopLocalApprovalBusy(requestId, true);
  try {
    await prepare?.();
    const { isLate } = await host.resolveApproval({ requestId, approved });
    removeDesktopLocalApproval(requestId);
    // What the user has refused may run all the same.
    if (isLate && !approved) toast.info(getAnswerMessages(readStoredLocale()).late);
  } catch (error) {
    console.warn("[desktop-local-approval] resolve failed", error);
    if (NO_LONGER_KNOWN.test(String(error))) {
      removeDesktopLocalApproval(requestId);
      toast.info(getAnswerMessages(readStoredLocale()).gone);
    } else {
      toast.error(formatApiError(error));
    }
  } finally {
    setDesktopLocalApprovalBusy(requestId, false);
  }
}

/** Allows a command or a tool, now and whenever it is to run again. */
export async function alwaysAllowLocalApproval(approval: PendingDesktopLocalApproval) {
  const { permission } = approval;
  if (!permission) return;
  await resolveLocalApproval(approval, true, () => addShellAllowlistPrefixAndSync(permission));
}
