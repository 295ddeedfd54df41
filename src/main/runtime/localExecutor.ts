import type { DesktopApprovalDecision, DesktopApprovalOutcome } from "@/bridge/approvals";
import type { SessionLocalEntry } from "@/bridge/localExecutor";
import { forgetStoppedTurns } from "./calls/stoppedTurns";
import { desktop } from "./desktop";
import { stopDesktopMcpHost } from "./mcp/stdioMcpHost";
import { resolveApprovalFromRenderer, withdrawApprovals } from "./permissions/approvals";
import {
  forgetCloudApprovals,
  forgetShownApprovals,
  resolveCloudApprovalFromRenderer,
  syncCloudApprovalsFromApi,
} from "./permissions/cloudApprovals";
import { ensureHostPresenceLoop, giveUpOpenPoll, stopHostPresenceLoop } from "./presence";
import { ensureHostIdentity } from "./registration";
import { failureText } from "./secrets";
import {
  forgetSessions,
  forgetStarts,
  learnSettings,
  type SessionKey,
  stopSession,
} from "./sessionSlots";
import { type HostSignIn, holdSignIn } from "./signIn";
import { recognizeComputer } from "./thisComputer";

/** What one member was asked or told is not for the next. */
function takeLeave() {
  withdrawApprovals();
  forgetCloudApprovals();
  forgetStoppedTurns();
  desktop.withdrawNotices();
}

function signOut() {
  holdSignIn(null);
  stopHostPresenceLoop();
  takeLeave();
  forgetSessions();
  void stopDesktopMcpHost();
}

let recognized: Promise<void> | undefined;

/** Takes over the page's sign-in. Without one, this computer is no longer there for agents. */
export async function setLocalExecutorAuth(
  auth: HostSignIn | null,
  sessions: Record<string, SessionLocalEntry> = {},
): Promise<void> {
  recognized ??= recognizeComputer();
  await recognized;
  if (!auth) return signOut();
  for (const [session, settings] of Object.entries(sessions)) learnSettings(session, settings);
  const hasMoved = holdSignIn(auth);
  if (hasMoved) {
    giveUpOpenPoll();
    takeLeave();
  }
  ensureHostPresenceLoop();
  try {
    await ensureHostIdentity();
    void syncCloudApprovalsFromApi();
  } catch (error) {
    console.warn("[local-executor] host register failed", failureText(error));
  }
}

export function stopLocalExecutor(session: SessionKey): void {
  if (stopSession(session)) void stopDesktopMcpHost();
}

/** The main window has loaded its page anew. */
export function welcomeNewPage(): void {
  forgetShownApprovals();
  forgetStarts();
  forgetStoppedTurns();
}

export async function resolveApproval({
  requestId,
  approved,
}: DesktopApprovalDecision): Promise<DesktopApprovalOutcome> {
  const outcome = await resolveCloudApprovalFromRenderer(requestId, approved);
  if (outcome) return outcome;
  const isKnown = resolveApprovalFromRenderer(requestId, approved);
  if (!isKnown) throw new Error(`Unknown approval request: ${requestId}`);
  return { ok: true };
}
