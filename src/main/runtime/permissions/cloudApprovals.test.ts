import { expect, test, vi } from "vitest";
import type { ApprovalsPendingSummary } from "@/bridge/approvals";
import { operations } from "@/bridge/contract";
import { invoke } from "../../../../dev/service/computers/invocations";
import { startTestComputer } from "../../../../dev/testing/computer";
import { resolveApproval, welcomeNewPage } from "../localExecutor";
import { knownHostIdentity } from "../registration";
import { heldSignIn } from "../signIn";
import { requestRendererApproval, withdrawLateApprovals } from "./approvals";
import { setLocalExecutorFocusedSession, surfaceCloudApprovals } from "./cloudApprovals";
import { setSessionPermissionMode, setShellAllowlist } from "./permissions";

const computer = await startTestComputer();
const { nextQuestion } = computer;
const never = new AbortController().signal;

/** As a coding agent does that works for this organisation, or another. */
function ask(sessionId: string | null, change: { organizationId?: string } = {}, signal = never) {
  const scope = { personId: "", organizationId: "", apiBaseUrl: "", ...heldSignIn(), ...change };
  const question = { sessionId, kind: "shell_run", summary: "Run command: rm" } as const;
  return requestRendererApproval(question, scope, signal);
}

let summary: ApprovalsPendingSummary | undefined;
computer.onPage(operations.localExecutor.onApprovalsPendingSummary, (next) => {
  summary = next;
});

/** Has the service keep these questions for the user. */
async function keepOpen(...approvals: { id: string }[]) {
  const hostId = knownHostIdentity()?.hostId;
  const patch = approvals.map((approval) => {
    return { record: "approval", id: approval.id, set: { hostId, ...approval } };
  });
  await computer.dev({ patch });
  // The next answer to the computer names them.
  await computer.run({ tool: "local_cli.abort" });
}

const approval = (id: string, sessionId: string, tool: string, argsPreview: unknown = {}) => ({
  id,
  requestId: `call-${id}`,
  sessionId,
  tool,
  argsPreview,
  status: "pending",
});

test("questions of the service wait until their chat is in view, and are shown once", async () => {
  const command = approval("a1", "ses01", "desktop_shell_run", {
    command: "git",
    args: ["log", 2, { toString: 0, valueOf: 0 }],
  });
  const write = approval("a2", "ses01", "desktop_workspace_write", { relativePath: "a.md" });
  const elsewhere = approval("a3", "ses02", "desktop_mcp_docs__search", "odd");
  const never = [
    approval("a4", "ses01", "desktop_workspace_read"),
    approval("a5", " ", "desktop_shell_run"),
    { ...command, id: "a6", status: "approved" },
  ];
  await keepOpen(command, write, elsewhere, ...never);
  expect(summary).toEqual({
    organizationId: "qingyu",
    pendingBySession: { ses01: 2, ses02: 1 },
    total: 3,
  });

  setLocalExecutorFocusedSession(" ses01 ");
  expect(await nextQuestion()).toMatchObject({
    requestId: "desktop-approval:a1",
    sessionId: "ses01",
    toolCallId: "call-a1",
    kind: "shell_run",
    summary: "desktop_shell_run",
    command: "git",
    args: ["log", "2", '{"toString":0,"valueOf":0}'],
    permission: `cd ${computer.workspace} && git log 2 '{"toString":0,"valueOf":0}'`,
  });
  expect(await nextQuestion()).toMatchObject({ kind: "workspace_write", relativePath: "a.md" });
  expect(summary).toEqual({ organizationId: "qingyu", pendingBySession: { ses02: 1 }, total: 1 });

  await resolveApproval({ requestId: "desktop-approval:a1", approved: true });
  const decisions = computer.requests("/v1/desktop/approvals/*/decide");
  expect(decisions).toMatchObject([
    { path: "/v1/desktop/approvals/a1/decide", body: { decision: "approve" } },
  ]);

  // Somebody else may have decided before, and a list from before that changes nothing.
  const late = await resolveApproval({ requestId: "desktop-approval:a1", approved: false });
  expect(late).toEqual({ ok: true, isLate: true });
  surfaceCloudApprovals([command, write]);
  expect(summary).toEqual({ organizationId: "qingyu", pendingBySession: {}, total: 0 });
  await keepOpen(approval("a7", "ses01", elsewhere.tool));
  expect(await nextQuestion()).toMatchObject({ toolCallId: "call-a7", tool: elsewhere.tool });

  // What has been shown still waits once its chat is left, until somebody answers it elsewhere.
  setLocalExecutorFocusedSession(null);
  expect(summary?.pendingBySession).toMatchObject({ ses01: 2 });
  surfaceCloudApprovals([write]);
  expect(summary?.pendingBySession).toEqual({ ses01: 1 });
});

test("a page that has loaded anew is shown again what waits, and told what is decided", async () => {
  const answer = ask("ses01");
  const asked = await nextQuestion();
  const withdrawn: string[] = [];
  computer.onPage(operations.localExecutor.onCancelApproval, ({ requestId }) =>
    withdrawn.push(requestId),
  );
  welcomeNewPage();
  setLocalExecutorFocusedSession("ses01");
  expect(withdrawn).toEqual(["desktop-approval:a1"]);
  expect(await nextQuestion()).toEqual(asked);
  const again = [await nextQuestion(), await nextQuestion()];
  expect(again.map(({ toolCallId }) => toolCallId)).toEqual(["call-a2", "call-a7"]);
  await resolveApproval({ requestId: asked.requestId, approved: true });
  expect(await answer).toBe(true);
});

test("nobody is asked outside all chats, or in those of an organisation that the user has left", async () => {
  expect(await ask("ses01", { organizationId: "harbor" })).toBe(false);
  expect(await ask(null)).toBe(false);
});

test.each(["aborted", "not answered in time", "older than the computer's sleep"])(
  "a question that is %s counts as a no",
  async (end) => {
    const withdrawn: string[] = [];
    computer.onPage(operations.localExecutor.onCancelApproval, ({ requestId }) =>
      withdrawn.push(requestId),
    );
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
    const work = new AbortController();
    const answer = ask("ses01", {}, work.signal);
    const { requestId } = await nextQuestion();
    if (end === "aborted") work.abort();
    else if (end === "not answered in time") vi.advanceTimersByTime(120_000);
    else {
      withdrawLateApprovals();
      expect(withdrawn).toEqual([]);
      vi.setSystemTime(Date.now() + 120_000);
      withdrawLateApprovals();
    }
    vi.useRealTimers();
    expect(await answer).toBe(false);
    expect(withdrawn).toEqual([requestId]);
    await expect(resolveApproval({ requestId, approved: true })).rejects.toThrow(requestId);
  },
);

test("what the user always allows is asked no more, and only that runs unasked", async () => {
  setSessionPermissionMode("ses01", "normal");
  setShellAllowlist([`cd ${computer.workspace} && ls`, "desktop_mcp_docs__fetch"]);
  await keepOpen(
    approval("a8", "ses01", "desktop_shell_run", { command: "ls" }),
    approval("a9", "ses01", "desktop_mcp_docs__fetch"),
  );
  const allowed = { body: { decision: "approve" } };
  for (const id of ["a8", "a9"]) {
    const decisions = () => computer.requests(`/v1/desktop/approvals/${id}/decide`);
    await expect.poll(decisions).toMatchObject([allowed]);
  }

  // The service may have told only parts of the call.
  const args = { command: "ls", args: ["/"] };
  const call = { requestId: "call-a8", tool: "desktop_shell_run", args, sessionId: "ses01" };
  const result = invoke(knownHostIdentity()?.hostId ?? "", { ...call, preApproved: true });
  const { requestId, ...question } = await nextQuestion();
  expect(question).toMatchObject(args);
  await resolveApproval({ requestId, approved: false });
  expect((await result).text).toContain("User rejected");
});

test("a decision that the service refuses fails with its reason", async () => {
  const decide = (id: string) =>
    resolveApproval({ requestId: `desktop-approval:${id}`, approved: true });
  await expect(decide("unknown")).rejects.toThrow("approval decide failed (404): 审批不存在");
  await expect(decide(" ")).rejects.toThrow("approval decide failed: empty cloud approval id");
});

test("whoever comes back to an organisation is asked again, and nobody elsewhere", async () => {
  setLocalExecutorFocusedSession("ses02");
  await nextQuestion();
  setLocalExecutorFocusedSession(null);
  await computer.signIn("harbor");
  await expect
    .poll(() => summary)
    .toEqual({ organizationId: "harbor", pendingBySession: {}, total: 0 });
  await computer.signIn("qingyu");
  await expect.poll(() => summary?.pendingBySession).toEqual({ ses01: 2, ses02: 1 });
});
