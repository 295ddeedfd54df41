import {
  CLOUD_APPROVAL_REQUEST_PREFIX,
  type PendingDesktopLocalApproval,
} from "@/bridge/approvals";
import {
  getDesktopLocalApprovalStoreState,
  isOfService,
  removeDesktopLocalApproval,
  useDesktopLocalApprovalStore,
} from "@/renderer/approvals/localApprovals";
import { findSession } from "@/renderer/client/chats/chatSessionsStore";
import { useFollowed } from "@/renderer/client/loading";
import { listDesktopApprovals } from "@/renderer/client/pairedHosts";
import { replyRecords } from "@/renderer/client/serviceRecords";
import { getDesktopHost, otherHostName } from "./desktopHost";

async function removeUnlessOpen({ requestId, sessionId }: PendingDesktopLocalApproval) {
  const session = findSession(sessionId);
  const hostId = otherHostName(session) ? session?.boundHostId : getDesktopHost().hostId;
  if (!hostId || !sessionId) return;
  const reply = await listDesktopApprovals({ hostId, sessionId });
  const open = replyRecords(reply, "approvals")
    .filter(({ status }) => !status || status === "pending")
    .map(({ id }) => CLOUD_APPROVAL_REQUEST_PREFIX + id);
  if (!open.includes(requestId)) removeDesktopLocalApproval(requestId);
}

const keptQuestions = {
  renew() {
    for (const asked of getDesktopLocalApprovalStoreState().queue.filter(isOfService)) {
      removeUnlessOpen(asked).catch((error) =>
        console.warn("[desktop-local-approval] not known whether still open", error),
      );
    }
  },
};

/**
 * Asks nothing any more that the user has answered on another device. Its chat would show it as open until
 * the command is done, and for good where nobody has seen the end of the turn.
 */
export function useAnsweredElsewhere() {
  useFollowed(
    keptQuestions,
    useDesktopLocalApprovalStore(({ queue }) => queue.some(isOfService)),
  );
}
