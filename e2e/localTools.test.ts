import { execFileSync } from "node:child_process";
import { existsSync, mkdtempSync, readdirSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeAll, expect, test } from "vitest";
import { ask, dev, letFolderBeChosen, listen, requests, results, startAgain } from "./client";
import { signedInClient } from "./signedInClient";

const project = mkdtempSync(join(tmpdir(), "project-"));
const client = signedInClient({ reset: true, pace: 0 });

const git = (...args: string[]) =>
  execFileSync("git", ["-c", "user.name=Lin", "-c", "user.email=lin@qingyu.example", ...args], {
    cwd: project,
  });

beforeAll(async () => {
  git("init", "--quiet");
  for (const title of ["Draw the tray icon", "Sharpen it", "Fix the menu"]) {
    git("commit", "--quiet", "--allow-empty", "-m", title);
  }
  await letFolderBeChosen(client, project);
});

const conversation = () => client.page.getByRole("region", { name: "对话", exact: true });
const button = (name: string) => conversation().getByRole("button", { name, exact: true });
const command = "git log --oneline -n 3";

async function answersOffered() {
  await button("允许").waitFor();
  const group = conversation()
    .getByRole("button")
    .filter({ hasText: /^(拒绝|总是允许|允许)$/ });
  return group.allTextContents();
}

test("an agent's command waits for the user's word, runs in the chosen folder and is read", async () => {
  const { page } = client;
  await page.getByRole("button", { name: "选择工作区" }).click();
  await page.getByRole("button", { name: "选择目录" }).click();
  await page.getByRole("radio", { name: "询问" }).click();
  const said = await listen(client);
  const isSaid = (text: string) => expect.poll(async () => (await said()).join()).toContain(text);

  await ask(client, `run ${command}`);
  await isSaid(command);
  expect(await answersOffered()).toEqual(["拒绝", "总是允许", "允许"]);
  await expect.poll(() => conversation().locator("pre").allTextContents()).toEqual([command]);
  await button("允许").click();
  await isSaid("完成。exitCode: 0");
  await conversation().getByText("完成。exitCode: 0").waitFor();
  await button(`执行命令 ${command}`).click();
  await conversation().getByText("Sharpen it").waitFor();

  const [turn] = await requests({ method: "POST", path: "/v1/chat/stream" });
  const workspaceRootLabel = project.split("/").at(-1);
  expect(turn?.body).toMatchObject({
    desktopLocal: { permissionMode: "normal", workspaceRootLabel },
  });
});

test("agents still reach a computer that the service has forgotten and got to know again", async () => {
  const path = "/v1/desktop/executor/poll";
  const lastPoll = async () => (await requests({ path })).at(-1);
  const untilItPolls = () => expect.poll(async () => (await lastPoll())?.status).toBeUndefined();
  const listings = conversation().getByText("完成。{");
  await untilItPolls();
  await dev({ rules: [{ path, hold: "poll" }] });
  await ask(client, "list");
  await listings.waitFor();
  await untilItPolls();
  const { hostId } = ((await lastPoll())?.body ?? {}) as { hostId?: string };
  await dev({ patch: { record: "host", id: hostId, remove: true }, release: "poll" });
  await expect.poll(() => requests({ path: "/v1/desktop/hosts/register" })).toHaveLength(2);
  await ask(client, "list");
  await expect.poll(() => listings.count()).toBe(2);
});

test("a command that is always allowed runs unasked from then on", async () => {
  await ask(client, "run git status");
  await answersOffered();
  await button("总是允许").click();
  const done = conversation().getByText("完成。exitCode: 0");
  await expect.poll(() => done.count()).toBe(2);
  await ask(client, "run git status");
  await expect.poll(() => done.count()).toBe(3);
});

test("the question goes when the turn is stopped, and the user can write at once", async () => {
  await ask(client, `run ${command}`);
  await answersOffered();
  await client.page.getByRole("button", { name: "停止生成" }).click();
  await button("允许").waitFor({ state: "detached" });
  await client.page.getByRole("button", { name: "发送" }).waitFor();
  await client.page.locator("textarea:focus").waitFor();
  const decisions = await requests({ path: "/v1/desktop/approvals/*/decide" });
  expect(decisions.map(({ body }) => (body as { decision: string }).decision)).toEqual([
    "approve",
    "approve",
    "approve",
  ]);
});

test("a long question begins in sight and tells that it goes on", async () => {
  const input = { command: "rm", args: ["a ".repeat(999)], cwdRelative: "a/../".repeat(999) };
  await ask(client, `use desktop_shell_run ${JSON.stringify(input)}`);
  await answersOffered();
  const look = () =>
    conversation()
      .locator("pre")
      .last()
      .evaluate((text) => ({
        notice: getComputedStyle(text, "::after").visibility,
        isInSight: text.getBoundingClientRect().top > 0,
      }));
  await expect.poll(look).toEqual({ notice: "visible", isInSight: true });
  await button("拒绝").click();
  await conversation().getByText("好的，已取消。").last().waitFor();
});

test("what the user allows on another device is asked no more while it runs", async () => {
  await ask(client, "run sleep 30");
  await answersOffered();
  const { session } = await dev<{ session: { accessToken: string } }>({
    signIn: { user: "linyue" },
  });
  const approvals = "http://127.0.0.1:12001/v1/desktop/approvals";
  const headers = { Authorization: `Bearer ${session.accessToken}` };
  const poll = (await requests({ path: "/v1/desktop/executor/poll" })).at(-1);
  const { hostId } = (poll?.body ?? {}) as { hostId?: string };
  const open = await fetch(`${approvals}?hostId=${hostId}`, { headers });
  const [{ id }] = (await open.json()).approvals;
  const body = JSON.stringify({ decision: "approve" });
  await fetch(`${approvals}/${id}/decide`, { method: "POST", headers, body });
  await button("允许").waitFor({ state: "detached" });
  await client.page.getByRole("button", { name: "停止生成" }).click();
  await client.page.getByRole("button", { name: "发送" }).waitFor();
});

test("whoever looks at another screen is led to the chat that asks them", async () => {
  const { page } = client;
  await ask(client, `run ${command}`);
  await page.getByRole("link", { name: "知识库" }).click();
  // A page that begins there has shown no chat yet.
  await page.reload();
  await page.getByRole("link", { name: "有 1 条本机待审批" }).click();
  await answersOffered();
  await button("拒绝").click();
  await page.getByRole("button", { name: "发送" }).waitFor();
});

test("a turn that is stopped on its way runs nothing, and the next one need not wait for it", async () => {
  const { page } = client;
  await page.getByRole("main").getByRole("button", { name: "新对话" }).click();
  await page.getByRole("button", { name: "选择工作区" }).click();
  await page.getByRole("button", { name: "选择目录" }).click();
  // It begins as the last chat was.
  await page.getByRole("radio", { name: "少问" }).click();
  await dev({ rules: [{ path: "/v1/chat/stream", hold: "turn" }] });
  await ask(client, "run touch stopped");
  await page.getByRole("button", { name: "停止生成" }).click();
  await page.getByRole("button", { name: "发送" }).waitFor();
  await ask(client, "run touch wanted");
  await dev({ release: "turn" });
  await conversation().getByText("完成。exitCode: 0").waitFor();
  expect(readdirSync(project)).toEqual([".git", "wanted"]);

  // What this computer itself asks about must not hold it up either.
  await ask(client, "run rm wanted");
  await answersOffered();
  await page.getByRole("button", { name: "停止生成" }).click();
  await ask(client, "run touch more");
  await expect.poll(() => readdirSync(project)).toEqual([".git", "more", "wanted"]);
});

/**
 * All connections are lost then, without a word. What a test runs in the host may interrupt the reading
 * from one of them, which Node does not survive; so the host wakes on a turn of its own.
 */
const sleepAndWake = () =>
  client.app.evaluate(
    ({ powerMonitor }) =>
      new Promise<void>((resolve) =>
        setImmediate(() => {
          powerMonitor.emit("resume");
          resolve();
        }),
      ),
  );

test("what this computer asks is still asked after a sleep, which leaves no trace", async () => {
  const { page } = client;
  await page.getByRole("radio", { name: "询问" }).click();
  await ask(client, "wait");
  await conversation().getByText("我先停在这里，等你继续。").waitFor();
  const sessionId = page.url().split("/").at(-1) as string;
  const args = { command: "git", args: ["log", "--oneline"] };
  await dev({ invoke: { tool: "desktop_shell_run", args, sessionId } });
  await answersOffered();

  await sleepAndWake();
  await expect
    .poll(async () => (await requests({ path: "/v1/chat/sessions/*/stream" })).length)
    .toBe(1);
  await button("允许").click();
  await expect.poll(async () => JSON.stringify(await results())).toContain("Draw the tray icon");

  await sleepAndWake();
  await dev({ release: sessionId });
  await page.getByRole("button", { name: "发送" }).waitFor();
  await page.getByRole("alert").waitFor({ state: "detached" });
});

test("a question in one chat holds up no other", async () => {
  const args = { command: "rm", args: ["notes.md"] };
  const { requestId } = await dev<{ requestId: string }>({
    invoke: { tool: "desktop_shell_run", args, sessionId: "ses02" },
  });
  await client.page.getByRole("button", { name: "打开会话" }).waitFor();
  const waiting = client.page.locator("li[data-state=unread]");
  await waiting.getByRole("link", { name: "本周竞品动态" }).waitFor();
  const done = conversation().getByText("完成。exitCode: 0");
  const before = await done.count();
  await ask(client, `run ${command}`);
  await button("允许").click();
  await expect.poll(() => done.count()).toBe(before + 1);
  expect(JSON.stringify(await results())).not.toContain(requestId);
});

test("the service hears after a restart that a command was cut off with the client", async () => {
  writeFileSync(join(project, "slow.sh"), "touch begun; sleep 30");
  await ask(client, "run sh slow.sh");
  await button("允许").click();
  await expect.poll(() => existsSync(join(project, "begun"))).toBe(true);
  const ended = client.app.waitForEvent("close");
  client.app.process().kill("SIGKILL");
  await ended;
  await startAgain(client);
  await client.page.getByRole("region", { name: "对话列表" }).getByRole("listitem").first().click();
  await conversation().getByText("没有成功：客户端在本轮结束前已退出或登出").waitFor();
});
