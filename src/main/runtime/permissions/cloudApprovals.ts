import { join } from "node:path";
import {
  CLOUD_APPROVAL_REQUEST_PREFIX,
  type DesktopApprovalOutcome,
  type PendingDesktopLocalApproval,
  questionOfCall,
} from "@/bridge/approvals";
import { operations } from "@/bridge/contract";
import { desktop } from "../desktop";
import { type JsonObject, objectOf, objectsOf, textOf } from "../json";
import { decodeDesktopMcpToolName } from "../mcp/toolNames";
import { pluginDisplayName } from "../plugins/catalog";
import { knownHostIdentity } from "../registration";
import { failureText } from "../secrets";
import { callService, parseReply, ServiceError } from "../service";
import { borrowedFolder, resolveWorkspace } from "../sessionSlots";
import { heldSignIn } from "../signIn";
import { repeatPendingApprovals } from "./approvals";
import { commandPermission, isAlwaysAllowed, toolPermission } from "./permissions";

/** A question that the service keeps until the user answers it, on whatever device. */
interface CloudApproval {
  id: string;
  sessionId: string;
  question: PendingDesktopLocalApproval;
}

/** The chat in view; undefined until the page has told, also after it has loaded anew. */
let focusedSessionId: string | null | undefined;

/** What waits for an answer, in the order in which it came. */
const openApprovals = new Map<string, CloudApproval>();

/** What this page has been shown. */
const shownApprovalIds = new Set<string>();

/** Older lists of the service, and answers that are being written, don't know of the decision yet. */
const decidedApprovalIds = new Set<string>();

/** Null for what is decided, belongs to no chat or is no tool that asks. */
function readCloudApproval(row: JsonObject): CloudApproval | null {
  const [id, tool, sessionId] = [textOf(row.id), textOf(row.tool), textOf(row.sessionId).trim()];
  const asked = questionOfCall(tool, objectOf(row.argsPreview));
  const isOpen = !row.status || row.status === "pending";
  if (!id || !sessionId || !asked || !isOpen) return null;
  const question = {
    requestId: CLOUD_APPROVAL_REQUEST_PREFIX + id,
    sessionId,
    toolCallId: textOf(row.requestId) || id,
    ...asked,
    pluginName: pluginDisplayName(asked.pluginSlug),
  };
  return { id, sessionId, question };
}

/** Whether a call may still wait for the user's answer. Not every question names its call. */
export const isAsked = (callId: string): boolean =>
  [...openApprovals.values()].some(
    ({ id, question: { toolCallId } }) => toolCallId === callId || toolCallId === id,
  );

/** The page tells the folder of its chat before the chat comes into view. */
function permissionFor(question: PendingDesktopLocalApproval) {
  const { sessionId, command, args = [], cwdRelative = ".", tool = "" } = question;
  const mcpTool = decodeDesktopMcpToolName(tool);
  if (mcpTool) return toolPermission(mcpTool.tool, tool);
  const { workspaceRoot } = resolveWorkspace(sessionId);
  if (!command || !workspaceRoot) return undefined;
  return commandPermission(command, args, join(workspaceRoot, cwdRelative));
}

const isDoneInFolder = ({ kind }: PendingDesktopLocalApproval) =>
  kind === "shell_run" || kind === "workspace_write";

/** The calls that this computer has allowed in the user's name. */
const allowedForUser = new Set<string>();

/** The question may have told only parts of such a call, so it is judged anew when it comes. */
export const isAllowedForUser = (callId: string): boolean => allowedForUser.has(callId);

/** Answers for the user, who always allows this; once more with the next list if nobody has heard it. */
async function allowForUser(id: string, callId: string) {
  const requestId = CLOUD_APPROVAL_REQUEST_PREFIX + id;
  openApprovals.delete(id);
  decidedApprovalIds.add(id);
  allowedForUser.add(callId);
  try {
    await resolveCloudApprovalFromRenderer(requestId, true);
    desktop.sendToPage(operations.localExecutor.onCancelApproval, { requestId });
  } catch (error) {
    decidedApprovalIds.delete(id);
    console.warn("[local-executor] approval not decided", failureText(error));
  }
}

/** Shows what waits in the chat in view, and tells how much does in the others. */
function showOpenApprovals() {
  if (!desktop.hasWindow()) return;
  const pendingBySession: Record<string, number> = {};
  let total = 0;
  for (const approval of openApprovals.values()) {
    const { id, sessionId } = approval;
    const permission = permissionFor(approval.question);
    const { toolCallId: callId = id } = approval.question;
    if (callId !== id && isAlwaysAllowed(permission)) void allowForUser(id, callId);
    else if (sessionId !== focusedSessionId) {
      pendingBySession[sessionId] = (pendingBySession[sessionId] ?? 0) + 1;
      total += 1;
    } else if (!shownApprovalIds.has(id)) {
      shownApprovalIds.add(id);
      desktop.sendToPage(operations.localExecutor.onRequestApproval, {
        ...approval.question,
        borrowedFolder: isDoneInFolder(approval.question) ? borrowedFolder(sessionId) : undefined,
        permission,
      });
    }
  }
  desktop.sendToPage(operations.localExecutor.onApprovalsPendingSummary, {
    organizationId: heldSignIn()?.organizationId,
    pendingBySession,
    total,
  });
}

/** Takes in a list of the service, which always names everything that is open. */
export function surfaceCloudApprovals(rows: JsonObject[]): void {
  const open = new Map<string, CloudApproval>();
  for (const row of rows) {
    const approval = readCloudApproval(row);
    if (approval && !decidedApprovalIds.has(approval.id)) open.set(approval.id, approval);
  }
  for (const id of openApprovals.keys()) if (!open.has(id)) openApprovals.delete(id);
  for (const [id, approval] of open) openApprovals.set(id, approval);
  showOpenApprovals();
}

/** Asks the service for the open approvals without waiting for the next poll. */
export async function syncCloudApprovalsFromApi(): Promise<void> {
  const identity = knownHostIdentity();
  if (!identity || !heldSignIn()?.accessToken) return;
  try {
    const reply = await callService(identity, {
      name: "approvals list",
      method: "GET",
      path: `/v1/desktop/approvals?hostId=${encodeURIComponent(identity.hostId)}`,
    });
    // The user may have signed out or left the organisation while it answered.
    if (knownHostIdentity() === identity)
      surfaceCloudApprovals(objectsOf(parseReply(reply).approvals));
  } catch (error) {
    console.warn("[local-executor] sync cloud approvals failed", failureText(error));
  }
}

export function setLocalExecutorFocusedSession(sessionId: string | null): void {
  const focus = sessionId?.trim() || null;
  if (focus === focusedSessionId) return;
  if (focusedSessionId === undefined) {
    repeatPendingApprovals();
    for (const id of decidedApprovalIds) {
      const requestId = CLOUD_APPROVAL_REQUEST_PREFIX + id;
      desktop.sendToPage(operations.localExecutor.onCancelApproval, { requestId });
    }
  }
  focusedSessionId = focus;
  showOpenApprovals();
  void syncCloudApprovalsFromApi();
}

/** A page that loads anew has shown nothing yet. It tells its chat once it can show something. */
export function forgetShownApprovals(): void {
  focusedSessionId = undefined;
  shownApprovalIds.clear();
}

export function forgetCloudApprovals(): void {
  shownApprovalIds.clear();
  decidedApprovalIds.clear();
  allowedForUser.clear();
  openApprovals.clear();
}

/** Sends the user's decision to the service. Answers null for a question of the host itself. */
export async function resolveCloudApprovalFromRenderer(
  requestId: string,
  approved: boolean,
): Promise<DesktopApprovalOutcome | null> {
  if (!requestId.startsWith(CLOUD_APPROVAL_REQUEST_PREFIX)) return null;
  const id = requestId.slice(CLOUD_APPROVAL_REQUEST_PREFIX.length).trim();
  if (!id) throw new Error("approval decide failed: empty cloud approval id");
  const signIn = heldSignIn();
  if (!signIn?.accessToken) {
    throw new Error("approval decide failed: Desktop Host is not signed in");
  }
  const outcome: DesktopApprovalOutcome = { ok: true };
  try {
    await callService(signIn, {
      name: "approval decide",
      path: `/v1/desktop/approvals/${encodeURIComponent(id)}/decide`,
      body: { decision: approved ? "approve" : "reject" },
    });
  } catch (error) {
    if (!(error instanceof ServiceError && error.status === 409)) throw error;
    outcome.isLate = true;
  }
  decidedApprovalIds.add(id);
  if (openApprovals.delete(id)) showOpenApprovals();
  return outcome;
}
