import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { operations } from "@/bridge/contract";
import { clientOf } from "../../../dev/service/testClient";
import { startTestComputer } from "../../../dev/testing/computer";
import { expectCall } from "./calls/lostCalls";
import { resolveApproval, setLocalExecutorAuth } from "./localExecutor";
import {
  setLocalExecutorFocusedSession,
  syncCloudApprovalsFromApi,
} from "./permissions/cloudApprovals";
import { setSessionPermissionMode } from "./permissions/permissions";
import { knownHostIdentity } from "./registration";

const warnings: unknown[][] = [];
vi.spyOn(console, "warn").mockImplementation((...texts) => void warnings.push(texts));

const computer = await startTestComputer();
const { dev, requests, run, untilItPolls } = computer;

const POLL = "/v1/desktop/executor/poll";
const RESULT = "/v1/desktop/executor/result";
const REGISTER = "/v1/desktop/hosts/register";
const touch = (name: string) => ({
  tool: "desktop_shell_run",
  args: { command: "touch", args: [name] },
});
const isThere = (name: string) => existsSync(join(computer.workspace, name));

test("a service that has forgotten the computer gets to know it again", async () => {
  expect(requests(REGISTER)).toMatchObject([
    { body: { platform: process.platform, remoteControlEnabled: true } },
  ]);
  await dev({ rules: [{ path: POLL, hold: "poll" }] });
  expect(await run(touch("first"))).toBe("exitCode: 0");
  await dev({ patch: { record: "host", id: knownHostIdentity()?.hostId, remove: true } });
  await dev({ release: "poll" });
  await expect.poll(() => requests(REGISTER)).toHaveLength(2);
  expect(await run(touch("second"))).toBe("exitCode: 0");
});

test("each result is at the service before the chat's next call begins", async () => {
  await dev({ rules: [{ path: RESULT, hold: "one" }] });
  await computer.invoke(touch("one"));
  await expect.poll(() => isThere("one")).toBe(true);
  const second = await computer.invoke(touch("two"));
  await run({ ...touch("elsewhere"), sessionId: "ses02" });
  expect(isThere("two")).toBe(false);
  await dev({ release: "one" });
  await computer.resultOf(second);
  expect(isThere("two")).toBe(true);
});

test("a result outlasts a lost connection or service, and one that is refused is told as a failure", async () => {
  for (const loss of [{ drop: "before" }, { status: 502 }, { status: 429 }]) {
    await dev({ rules: [{ path: RESULT, ...loss }] });
    expect(await run(touch("offline"))).toBe("exitCode: 0");
  }
  // The computer falls asleep with the result on its way.
  const sent = computer.requests(RESULT).length;
  await dev({ rules: [{ path: RESULT, drop: "before", hold: "sleep" }] });
  const result = run(touch("asleep"));
  await expect.poll(() => computer.requests(RESULT).length).toBe(sent + 1);
  const clock = vi.spyOn(performance, "now").mockReturnValue(performance.now() + 10_000_000);
  await dev({ release: "sleep" });
  expect(await result).toBe("exitCode: 0");
  clock.mockRestore();

  await dev({ rules: [{ path: RESULT, status: 500, body: "full" }] });
  expect(await computer.resultOf(await computer.invoke(touch("refused")))).toMatchObject({
    ok: false,
    text: "Error: result failed (500): full",
  });
});

test("a result waits for as long as the service is away altogether", async () => {
  const renewal = { status: 503, times: 4 };
  await dev({ rules: [RESULT, POLL].map((path) => ({ path, ...renewal })) });
  let now = performance.now();
  const clock = vi.spyOn(performance, "now").mockImplementation(() => (now += 60_000));
  expect(await run(touch("renewed"))).toBe("exitCode: 0");
  clock.mockRestore();
});

test("a result that finds no way for minutes is told as unknown, and its call runs only once", async () => {
  const args = { command: "sh", args: ["-c", "echo >> once"] };
  const call = { tool: "desktop_shell_run", args, preApproved: true };
  await dev({ rules: [{ path: RESULT, drop: "before", times: 4 }] });
  // Each look at the clock is a minute later.
  let now = performance.now();
  const clock = vi.spyOn(performance, "now").mockImplementation(() => (now += 60_000));
  const sent = requests(RESULT).length;
  const requestId = await computer.invoke(call);
  await expect.poll(() => requests(RESULT).length - sent, { timeout: 9000 }).toBe(4);
  await untilItPolls();
  clock.mockRestore();
  await dev({ rules: [{ path: POLL, status: 200, body: { requests: [{ ...call, requestId }] } }] });
  await run(touch("plug"));
  // As the page does all the time.
  const traffic = setInterval(syncCloudApprovalsFromApi, 200);
  await dev({ rules: [{ path: POLL, drop: "before" }] });
  await run(touch("plug"));
  expect((await computer.resultOf(requestId)).text).toContain("unknown whether this call has run");
  clearInterval(traffic);
  expect(readFileSync(join(computer.workspace, "once"), "utf8")).toBe("\n");
});

test.each(["auto", "normal"])(
  "in mode %s, a call that was lost on its way is told as not run",
  async (permissionMode) => {
    const hostId = knownHostIdentity()?.hostId;
    await dev({ patch: { record: "chatSession", id: "ses01", set: { boundHostId: hostId } } });
    setLocalExecutorFocusedSession("ses01");
    await untilItPolls();
    // The next question for work brings the call, and the computer does not get through at once.
    const losses = [
      { path: POLL, drop: "after" },
      { path: "/v1/chat/sessions", drop: "before" },
    ];
    await dev({ rules: losses });
    // As the page does all the time.
    const traffic = setInterval(syncCloudApprovalsFromApi, 200);
    const isAsked = permissionMode === "normal";
    if (!isAsked) await run(touch("plug"));
    await untilItPolls();
    const answer = clientOf("linyue").runtime("POST /v1/chat/stream", {
      sessionId: "ses01",
      messages: [{ id: "q", role: "user", parts: [{ type: "text", text: "run touch lost" }] }],
      hostId,
      desktopLocal: { permissionMode },
    });
    if (isAsked) await resolveApproval({ ...(await computer.nextQuestion()), approved: true });
    expect((await answer).body).toContain("It has not run");
    expect(isThere("lost")).toBe(false);
    clearInterval(traffic);
  },
);

test("what is only late, or still asked about, is not lost", async () => {
  const answer = clientOf("linyue").runtime("POST /v1/chat/stream", {
    sessionId: "ses01",
    messages: [{ id: "q", role: "user", parts: [{ type: "text", text: "run touch asked" }] }],
    hostId: knownHostIdentity()?.hostId,
    desktopLocal: { permissionMode: "normal" },
  });
  const question = await computer.nextQuestion();
  for (const requestId of ["never", "late"]) expectCall(requestId);
  const late = { ...touch("belated"), requestId: "late", sessionId: "ses01" };
  const losses = [
    { path: POLL, drop: "before" },
    { path: POLL, hold: "late", status: 200, body: { requests: [late] } },
  ];
  await dev({ rules: losses });
  const traffic = setInterval(syncCloudApprovalsFromApi, 200);
  const told = requests(RESULT).length;
  const plug = await computer.invoke(touch("plug"));
  const looks = () =>
    requests("/v1/chat/sessions").filter(({ method, status }) => method === "GET" && status).length;
  const before = looks();
  await expect.poll(looks, { timeout: 8000, interval: 5 }).toBeGreaterThan(before);
  await dev({ release: "late" });
  expect((await computer.resultOf("late")).text).toBe("exitCode: 0");
  expect(await computer.resultOf("never")).toMatchObject({ ok: false });
  clearInterval(traffic);
  const ended = requests(RESULT).slice(told);
  expect(ended.map(({ body }) => (body as { requestId: string }).requestId)).toEqual([
    plug,
    "late",
    "never",
  ]);

  await resolveApproval({ ...question, approved: true });
  await answer;
  expect(isThere("asked")).toBe(true);
});

test("a coding agent's turn that was lost on its way is told, too", async () => {
  const set = { boundHostId: knownHostIdentity()?.hostId };
  await dev({ patch: { record: "chatSession", id: "ses08", set } });
  await untilItPolls();
  await dev({ rules: [{ path: POLL, drop: "after" }] });
  const traffic = setInterval(syncCloudApprovalsFromApi, 200);
  await run(touch("plug"));
  await untilItPolls();
  const turn = "POST /v1/local-cli/sessions/ses08/turns";
  const { body } = await clientOf("linyue").runtime(turn, { prompt: "Tidy up" });
  expectCall(body.requestId);
  expect(await computer.resultOf(body.requestId)).toMatchObject({ ok: false });
  clearInterval(traffic);
});

test("a service that answers at once without news is not asked without a pause", async () => {
  await untilItPolls();
  const earlier = requests(POLL).length;
  await dev({ rules: [{ path: POLL, status: 200, body: {}, times: 2 }] });
  await run(touch("plug"));
  await expect.poll(() => requests(POLL).length, { timeout: 5000 }).toBe(earlier + 3);
  const [first, , third] = requests(POLL).slice(earlier);
  expect(Date.parse(third?.at ?? "") - Date.parse(first?.at ?? "")).toBeGreaterThan(1500);
});

test("a refused sign-in is renewed by the page, and nothing is lost meanwhile", async () => {
  let expiries = 0;
  computer.onPage(operations.onSessionExpired, () => {
    expiries += 1;
  });
  setSessionPermissionMode("ses01", "normal");
  const removal = await computer.invoke({
    tool: "desktop_shell_run",
    args: { command: "rm", args: ["one"] },
  });
  const { requestId } = await computer.nextQuestion();
  await dev({ revoke: "access" });
  await resolveApproval({ requestId, approved: true });
  await expect.poll(() => expiries).toBe(1);
  expect(isThere("one")).toBe(false);

  await computer.signIn();
  expect(await computer.resultOf(removal)).toMatchObject({ ok: true, text: "exitCode: 0" });
  // The chat still has its folder and its mode.
  const next = run(touch("next"));
  await resolveApproval({ ...(await computer.nextQuestion()), approved: true });
  expect(await next).toBe("exitCode: 0");
  expect(isThere("next")).toBe(true);
  expect(expiries).toBe(1);
  setSessionPermissionMode("ses01", "auto");
});

test("a question of an organisation that the user has left is declined", async () => {
  const cancelled: string[] = [];
  computer.onPage(operations.localExecutor.onCancelApproval, ({ requestId }) =>
    cancelled.push(requestId),
  );
  const removal = run({ tool: "desktop_shell_run", args: { command: "rm", args: ["after"] } });
  const { requestId } = await computer.nextQuestion();
  await computer.signIn("harbor");
  expect(await removal).toContain("User rejected");
  expect(cancelled).toEqual([requestId]);
  await computer.signIn();
});

test.each([
  ["a change of the organisation", () => computer.signIn("harbor")],
  ["a sign-out", () => setLocalExecutorAuth(null)],
])("after %s nothing of an open poll's reply runs", async (_event, leave) => {
  const call = { requestId: "late", ...touch("late") };
  const body = { requests: [call], approvals: [] };
  await untilItPolls();
  await dev({ rules: [{ path: POLL, hold: "reply", status: 200, body }] });
  await run(touch("plug"));
  await untilItPolls();
  await leave();
  await dev({ release: "reply" });
  await computer.signIn();
  computer.openChat();
  await untilItPolls();
  expect(await run(touch("after"))).toBe("exitCode: 0");
  expect([isThere("late"), isThere("after")]).toEqual([false, true]);
});

test("a reply that is no JSON is passed over, and no log shows a secret", async () => {
  const { accessToken } = await computer.signIn();
  await untilItPolls();
  const [{ body } = { body: {} }] = requests(POLL).slice(-1);
  const { hostCredential } = body as { hostCredential: string };
  await dev({
    rules: [
      { path: POLL, status: 200, body: `<html>${hostCredential}</html>`, type: "text/plain" },
      { path: POLL, status: 500, body: { accessToken, hostCredential } },
    ],
  });
  await run(touch("plug"));
  expect(await run(touch("recovered"))).toBe("exitCode: 0");
  const log = JSON.stringify(warnings);
  expect(log).toContain("no JSON object");
  expect(log).toContain("poll failed (500)");
  expect(log).not.toContain(accessToken);
  expect(log).not.toContain(hostCredential);
});
