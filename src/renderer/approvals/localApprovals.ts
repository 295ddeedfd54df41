import {
  CLOUD_APPROVAL_REQUEST_PREFIX,
  type PendingDesktopLocalApproval,
} from "@/bridge/approvals";
import { currentMember, inMemberScope } from "@/renderer/client/session/memberScope";
import { createPassingStore } from "@/renderer/client/session/ownedStore";

interface QueuedApproval extends PendingDesktopLocalApproval {
  /** The host counts it while its chat is out of view, since it may be answered elsewhere. */
  isCounted?: boolean;
}

interface DesktopLocalApprovals {
  /** What the user is asked before it runs on a computer, oldest first. */
  queue: readonly QueuedApproval[];
  /** The requests whose answers are on their way. */
  answering: readonly string[];
  /** How many the service has, by the chats that are not in view. */
  heldPendingBySession: Readonly<Record<string, number>>;
}

const store = createPassingStore<DesktopLocalApprovals>(() => ({
  queue: [],
  answering: [],
  heldPendingBySession: {},
}));

export const useDesktopLocalApprovalStore = store.use;
export const getDesktopLocalApprovalStoreState = store.get;

/**
 * What is answered or withdrawn, with its chat. An answer that is being written shows a request as
 * open until the service has told it otherwise.
 */
const decided = inMemberScope(() => new Map<string, string | null>());

/** Adds a request, or renews it in its place: what the user reads does not move away. */
function upsertDesktopLocalApproval(approval: QueuedApproval) {
  if (decided().has(approval.requestId)) return;
  store.set((state) => {
    const index = state.queue.findIndex(({ requestId }) => requestId === approval.requestId);
    const queue = index < 0 ? [...state.queue, approval] : state.queue.with(index, approval);
    return { ...state, queue };
  });
}

function keepOnly(isOpen: (approval: PendingDesktopLocalApproval) => boolean) {
  store.set((state) =>
    state.queue.every(isOpen) ? state : { ...state, queue: state.queue.filter(isOpen) },
  );
}

export function removeDesktopLocalApproval(requestId: string) {
  const approval = store.get().queue.find((other) => other.requestId === requestId);
  decided().set(requestId, approval?.sessionId ?? null);
  keepOnly((other) => other.requestId !== requestId);
}

/** Takes requests off the screen for good, which the host must hear: it would wait for an answer. */
function declineAllBut(isOpen: (approval: PendingDesktopLocalApproval) => boolean) {
  const gone = store.get().queue.filter((approval) => !isOpen(approval));
  keepOnly(isOpen);
  for (const { requestId } of gone) {
    window.api?.localExecutor
      .declineApproval(requestId)
      .catch((error) => console.warn("[desktop-local-approval] decline failed", error));
  }
}

/** A call that is done, or was stopped, asks nothing any more. */
export function forgetApprovalsOfCalls(sessionId: string, callIds: ReadonlySet<string>) {
  declineAllBut(
    (approval) => approval.sessionId !== sessionId || !callIds.has(approval.toolCallId ?? ""),
  );
}

/** Takes over what the newest answer of a chat asks while it is being written. */
export function followAnswer(sessionId: string, asked: PendingDesktopLocalApproval[]) {
  const isAsked = (requestId: string) => asked.some((approval) => approval.requestId === requestId);
  for (const [requestId, session] of decided()) {
    if (session === sessionId && !isAsked(requestId)) decided().delete(requestId);
  }
  // The host knows more of a request than the answer does.
  const known = new Set(store.get().queue.map(({ requestId }) => requestId));
  for (const approval of asked) {
    if (!known.has(approval.requestId)) upsertDesktopLocalApproval(approval);
  }
}

/** Nothing that a turn has asked for runs after its end. */
export function forgetApprovalsOfTurn(sessionId: string) {
  declineAllBut((approval) => approval.sessionId !== sessionId);
}

export function setDesktopLocalApprovalBusy(requestId: string, busy: boolean) {
  store.set((state) => {
    const others = state.answering.filter((id) => id !== requestId);
    return { ...state, answering: busy ? [...others, requestId] : others };
  });
}

let installed = false;

/**
 * Listens to the host from now on. What it asks while no chat is in view waits in the queue until
 * one is.
 */
export function ensureDesktopLocalApprovalIpc() {
  const host = window.api?.localExecutor;
  if (installed || !host) return;
  installed = true;
  host.onRequestApproval((approval) =>
    upsertDesktopLocalApproval({ ...approval, isCounted: isOfService(approval) }),
  );
  host.onCancelApproval(({ requestId }) => removeDesktopLocalApproval(requestId));
  host.onApprovalsPendingSummary(({ organizationId, pendingBySession }) => {
    if (organizationId !== currentMember()?.organizationId) return;
    store.set((state) => ({ ...state, heldPendingBySession: pendingBySession }));
  });
}

/** The newest request of a chat; older ones wait behind it. */
export function selectPendingForSession(
  queue: readonly PendingDesktopLocalApproval[],
  sessionId: string | null,
) {
  return (sessionId && queue.findLast((approval) => approval.sessionId === sessionId)) || null;
}

/** Whether the service keeps the question until it is answered, on whatever device. */
export const isOfService = ({ requestId }: PendingDesktopLocalApproval) =>
  requestId.startsWith(CLOUD_APPROVAL_REQUEST_PREFIX);

/** The chats in which the user is asked, once for each question, the most urgent first. */
function askingSessionIds({ queue, heldPendingBySession }: DesktopLocalApprovals) {
  const uncounted = queue.filter(({ isCounted }) => !isCounted);
  const held = Object.entries(heldPendingBySession).flatMap(([sessionId, count]) => {
    // An answer in view has told of these as well.
    const told = uncounted.filter((asked) => asked.sessionId === sessionId && isOfService(asked));
    return Array<string>(Math.max(0, count - told.length)).fill(sessionId);
  });
  return [...uncounted.map(({ sessionId }) => sessionId).reverse(), ...held];
}

export const isAskedIn = (approvals: DesktopLocalApprovals, sessionId: string) =>
  askingSessionIds(approvals).includes(sessionId);

/** What waits in chats that no pane shows: how much, and where to go first. */
export function findForeignApprovals(
  approvals: DesktopLocalApprovals,
  shownSessionIds: readonly (string | null)[],
) {
  const asking = askingSessionIds(approvals).filter((id) => id && !shownSessionIds.includes(id));
  return { count: asking.length, firstSessionId: asking[0] ?? null };
}

export function useForeignDesktopLocalApprovalInbox(shownSessionIds: readonly (string | null)[]) {
  return findForeignApprovals(store.use(), shownSessionIds);
}
