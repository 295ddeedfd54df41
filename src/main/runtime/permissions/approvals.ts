import { randomBytes } from "node:crypto";
import type { PendingDesktopLocalApproval } from "@/bridge/approvals";
import { operations } from "@/bridge/contract";
import type { Invocation } from "../calls/invocation";
import { desktop } from "../desktop";
import { LEADS_TO } from "../shownPath";
import { heldSignIn, isSameScope, type ServiceScope } from "../signIn";

const DEFAULT_APPROVAL_TIMEOUT_MS = 120_000;

type Question = Omit<PendingDesktopLocalApproval, "requestId">;

interface PendingApproval {
  asked: PendingDesktopLocalApproval;
  askedAt: number;
  answer: (approved: boolean) => void;
  withdraw: () => void;
}

const pendingApprovals = new Map<string, PendingApproval>();

/**
 * Asks the user in the chat of the question's session. No answer in time is a no, and so is an
 * abort; either takes the question back. Nobody is asked where no question shows: outside all chats,
 * and in those of an organisation that the user has left.
 */
export function requestRendererApproval(
  question: Question,
  scope: ServiceScope,
  signal: AbortSignal,
): Promise<boolean> {
  const signIn = heldSignIn();
  const isInView = signIn !== null && isSameScope(signIn, scope);
  if (!question.sessionId || !isInView || !desktop.hasWindow() || signal.aborted)
    return Promise.resolve(false);
  const requestId = randomBytes(16).toString("hex");
  const asked = { ...question, requestId };
  return new Promise((resolve) => {
    const answer = (approved: boolean) => {
      clearTimeout(timer);
      signal.removeEventListener("abort", withdraw);
      pendingApprovals.delete(requestId);
      resolve(approved);
    };
    const withdraw = () => {
      desktop.sendToPage(operations.localExecutor.onCancelApproval, { requestId });
      answer(false);
    };
    const timer = setTimeout(withdraw, DEFAULT_APPROVAL_TIMEOUT_MS);
    signal.addEventListener("abort", withdraw);
    pendingApprovals.set(requestId, { asked, askedAt: Date.now(), answer, withdraw });
    desktop.sendToPage(operations.localExecutor.onRequestApproval, asked);
  });
}

/** Where links lead, the service cannot tell those whom it asks. */
const leadsElsewhere = ({ relativePath, cwdRelative }: Partial<Question>) =>
  [relativePath, cwdRelative].some((path) => path?.includes(LEADS_TO));

/**
 * Settles whether a call may go on: the service's approval counts, unless it hid a link, else the user
 * is asked when the rules want it. Answers what the audit log is told; false is the user's no. What there
 * is to ask may take a look at the user's disk, for which the window stands still.
 */
export async function settleApproval(
  { preApproved, requestId, sessionId, scope, stopped }: Invocation,
  needsConfirmation: boolean,
  question: () => Omit<Question, "sessionId" | "toolCallId">,
): Promise<boolean | "auto"> {
  if (!needsConfirmation) return preApproved || "auto";
  const asked = { sessionId, toolCallId: requestId, ...question() };
  if (preApproved && !leadsElsewhere(asked)) return true;
  if (!desktop.hasWindow()) {
    throw new Error("Desktop window unavailable for approval / 无法显示确认对话框");
  }
  const approved = await requestRendererApproval(asked, scope, stopped);
  stopped.throwIfAborted();
  return approved;
}

/** Answers false when nothing waits under the id. */
export function resolveApprovalFromRenderer(requestId: string, approved: boolean): boolean {
  const pending = pendingApprovals.get(requestId);
  pending?.answer(approved);
  return pending !== undefined;
}

/** A page that has loaded anew knows nothing of the questions that still wait. */
export function repeatPendingApprovals(): void {
  for (const { asked } of pendingApprovals.values()) {
    desktop.sendToPage(operations.localExecutor.onRequestApproval, asked);
  }
}

/** Takes back what nobody has answered in time: while the computer slept, its timers stood still. */
export function withdrawLateApprovals(): void {
  for (const { askedAt, withdraw } of pendingApprovals.values()) {
    if (Date.now() - askedAt >= DEFAULT_APPROVAL_TIMEOUT_MS) withdraw();
  }
}

/** Takes all questions back: whoever they were for no longer sees the chats that they belong to. */
export function withdrawApprovals(): void {
  for (const { withdraw } of pendingApprovals.values()) withdraw();
}
