import { existsSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { operations } from "@/bridge/contract";
import { clientOf } from "../../../../dev/service/testClient";
import { startTestComputer } from "../../../../dev/testing/computer";
import { resolveApproval } from "../localExecutor";
import { knownHostIdentity } from "../registration";
import { setNewChatAwaited } from "../sessionSlots";
import { callsInHand, endCalls } from "./calls";
import { setTurnStopped } from "./stoppedTurns";

const computer = await startTestComputer();
const { run, nextQuestion } = computer;

const command = (sessionId: string, name: string, ...args: string[]) => ({
  tool: "desktop_shell_run",
  args: { command: name, args },
  sessionId,
});
const touch = (sessionId: string, name: string) => command(sessionId, "touch", name);
const isThere = (name: string) => existsSync(join(computer.workspace, name));

const DONE = "exitCode: 0";
const STOPPED = "Error: 用户已停止本轮 / The user has stopped this turn";

test("a question holds up only its own chat", async () => {
  const asking = run(command("ses01", "rm", "-f", "notes"));
  const question = await nextQuestion();
  const next = run(touch("ses01", "next"));
  expect(await run(touch("ses02", "other"))).toBe(DONE);
  expect(await run({ tool: "local_cli.abort", args: { requestId: "turn" } })).toBe("aborted");
  expect(isThere("next")).toBe(false);
  await resolveApproval({ ...question, approved: true });
  expect([await asking, await next]).toEqual([DONE, DONE]);
});

test("nothing more is done for a turn that the user has stopped", async () => {
  const cancelled: string[] = [];
  computer.onPage(operations.localExecutor.onCancelApproval, ({ requestId }) =>
    cancelled.push(requestId),
  );
  const asking = run(command("ses02", "rm", "other"));
  const question = await nextQuestion();
  writeFileSync(join(computer.workspace, "long.sh"), "touch begun; sleep 30");
  const running = run(command("ses01", "sh", "long.sh"));
  await expect.poll(() => isThere("begun")).toBe(true);
  const waiting = run(touch("ses01", "waiting"));

  setTurnStopped("ses01", 1);
  setTurnStopped("ses02", 1);
  expect(await running).toBe("exitCode: 1");
  expect(await waiting).toBe(STOPPED);
  expect(await asking).toBe(STOPPED);
  expect(cancelled).toEqual([question.requestId]);
  expect(await run(touch("ses01", "late"))).toBe(STOPPED);
  setTurnStopped("ses01", null);
  expect(await run(touch("ses01", "anew"))).toBe(DONE);
  // The service missed this stop, and has been asked something else since.
  setTurnStopped("ses01", 0);
  expect(await run(touch("ses01", "elsewhere"))).toBe(DONE);
  const names = ["other", "waiting", "late", "anew", "elsewhere"];
  expect(names.map(isThere)).toEqual([true, false, false, true, true]);
});

test("a command ends with its turn also when that is stopped on another device", async () => {
  writeFileSync(join(computer.workspace, "deploy.sh"), "touch deploying; sleep 30");
  const phone = clientOf("linyue");
  const messages = [{ id: "q", role: "user", parts: [{ type: "text", text: "run sh deploy.sh" }] }];
  const desktopLocal = { permissionMode: "auto" };
  const { hostId } = knownHostIdentity() ?? {};
  void phone.runtime("POST /v1/chat/stream", {
    sessionId: "ses01",
    messages,
    hostId,
    desktopLocal,
  });
  await expect.poll(() => isThere("deploying")).toBe(true);
  await phone.runtime("POST /v1/chat/sessions/ses01/stop");
  await expect.poll(() => callsInHand().size, { timeout: 8000 }).toBe(0);
});

test("a call that has waited does not begin for a turn that has ended meanwhile", async () => {
  const setRun = (activeRunId: string | null) =>
    computer.dev({ patch: { record: "chatSession", id: "ses01", set: { activeRunId } } });
  const looks = () =>
    computer.requests("/v1/chat/sessions/ses01").filter(({ status }) => status === 200).length;
  await setRun("run");
  await computer.dev({ rules: [{ path: "/v1/desktop/executor/result", hold: "first" }] });
  const before = looks();
  await computer.invoke(touch("ses01", "first"));
  const second = run(touch("ses01", "second"));
  await expect.poll(looks, { timeout: 5000 }).toBeGreaterThan(before + 1);
  await setRun(null);
  await computer.dev({ release: "first" });
  expect(await second).toBe(STOPPED);
  expect(["first", "second"].map(isThere)).toEqual([true, false]);
});

test("a new chat that was stopped at once is known by its session only later", async () => {
  setNewChatAwaited(true);
  const stopped = run(touch("ses98", "stopped"));
  const phone = run(touch("ses99", "phone"));
  expect(await run(touch("ses01", "shown"))).toBe(DONE);
  expect([isThere("stopped"), isThere("phone")]).toEqual([false, false]);
  setTurnStopped("ses98", 1);
  setNewChatAwaited(false);
  setTurnStopped("ses98", null);
  expect([await stopped, await phone]).toEqual([STOPPED, DONE]);
  expect(isThere("stopped")).toBe(false);
});

test("a quit lets what runs clean up, and the service hears how it has ended", async () => {
  writeFileSync(join(computer.workspace, "commit.sh"), "trap 'rm lock' EXIT; touch lock; sleep 30");
  const committing = run(command("ses01", "bash", "commit.sh"));
  const waiting = run(touch("ses01", "waiting"));
  await expect.poll(() => [isThere("lock"), callsInHand().size]).toEqual([true, 2]);
  await endCalls();
  expect([isThere("lock"), callsInHand().size]).toEqual([false, 0]);
  expect(await committing).toContain("exitCode: ");
  expect(await waiting).toBe("Error: 客户端已退出 / The client has been quit");
});
