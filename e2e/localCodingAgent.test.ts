import { mkdtempSync, readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { isAlive } from "../dev/testing/processes";
import { ask, type Client, dev, requests, signIn, startClient } from "./client";

/** In the page. */
declare const window: Required<Window>;

const project = mkdtempSync(join(tmpdir(), "project-"));
const pidFile = join(project, "pid");
let client: Client;
let ownHostId: string;

/** Has the agent work on that computer. */
function placeAgent(hostId: string) {
  const localCli = { provider: "claude", workspaceRoot: project, hostId };
  const set = { name: "Claude · 极光", localCli };
  return dev({ patch: { record: "agent", id: "codexqingyu", set } });
}

/** Plays Claude Code: it asks before it clears up, and says much around that or waits for ever when told to. */
const script = `
  const { message } = await hear();
  require("node:fs").writeFileSync("pid", String(process.pid));
  const piece = (text) => {
    const event = { type: "content_block_delta", delta: { type: "text_delta", text } };
    say({ type: "stream_event", event });
  };
  say({ type: "system", subtype: "init", session_id: "c1", model: "claude-test-1" });
  piece("先看看目录。");
  if (message.content === "等着") await new Promise((resolve) => setTimeout(resolve, 60_000));
  if (message.content === "细说") piece("先看看有没有别人在用。\\n\\n".repeat(60));
  const request = { subtype: "can_use_tool", tool_name: "Bash", input: { command: "rm -rf build" } };
  say({ type: "control_request", request_id: "r1", request });
  const { response } = await hear();
  piece(response.response.behavior === "allow" ? "清理好了。" : "那就先留着。");
  if (message.content === "细说") piece("\\n\\n再看看别处。".repeat(60) + "\\n\\n就这些。");
  say({ type: "result", subtype: "success", session_id: "c1" });`;

beforeAll(async () => {
  const programs = process.env.PATH;
  const { installAgent } = await import("../dev/testing/agents");
  installAgent("claude", script);
  await dev({ reset: true, pace: 0 });
  client = await startClient({ env: { PATH: [process.env.PATH, programs].join(delimiter) } });
  await signIn(client);

  // There is no host before it has been lent the new sign-in.
  const host = await client.page.waitForFunction(() =>
    window.api.localExecutor.ensureHostRegistered(),
  );
  const hostId = await host.evaluate((registered) => registered?.hostId);
  ownHostId = hostId as string;
  await placeAgent(ownHostId);
  await client.page.reload();
});
afterAll(() => client?.close());

const conversation = () => client.page.getByRole("region", { name: "对话", exact: true });
const stop = () => client.page.getByRole("button", { name: "停止生成" });

async function beginChat() {
  await client.page.getByRole("main").getByRole("button", { name: "新对话" }).click();
  await client.page.getByRole("combobox", { name: "切换数字员工" }).click();
  await client.page.getByRole("option", { name: /Claude · 极光/ }).click();
  await client.page.getByRole("heading", { name: "你好，我是 Claude · 极光" }).waitFor();
}

test("a coding agent is read while it works, asks before it acts, and its answer is kept", async () => {
  const { page } = client;
  await beginChat();

  // The service hears of the answer late.
  const late = { path: "/v1/desktop/executor/local-cli/events", hold: "events", times: 20 };
  await dev({ rules: [late] });
  await ask(client, "清理一下");
  await conversation().getByText("先看看目录。").waitFor();
  await conversation().getByText("rm -rf build").first().waitFor();
  await conversation().getByRole("button", { name: "允许", exact: true }).click();
  await conversation().getByText("先看看目录。清理好了。").waitFor();
  await dev({ release: "events" });
  await stop().waitFor({ state: "detached" });

  const answers = conversation().getByRole("article").filter({ hasText: "claude-test-1" });
  await expect.poll(() => answers.getByText("先看看目录。清理好了。").count()).toBe(1);
  await page.reload();
  await answers.getByText("先看看目录。清理好了。").waitFor();
  await expect.poll(() => conversation().getByRole("article").count()).toBe(2);
});

test("a stopped coding agent has ended", async () => {
  const heard = { path: "/v1/desktop/executor/local-cli/events" };
  const since = String((await requests(heard)).at(-1)?.n);
  await ask(client, "等着");
  await expect.poll(() => conversation().getByText("先看看目录。").count()).toBe(2);
  // What the service has not heard before the stop is not kept.
  const told = async () => JSON.stringify(await requests({ ...heard, since }));
  await expect.poll(told).toContain("先看看目录。");
  const agent = Number(readFileSync(pidFile, "utf8"));
  expect(isAlive(agent)).toBe(true);
  await stop().click();
  await expect.poll(() => isAlive(agent)).toBe(false);
  await stop().waitFor({ state: "detached" });
  await expect.poll(() => conversation().getByText("先看看目录。").count()).toBe(2);
});

test("what a coding agent asks is in view, or takes no keys", async () => {
  const { page } = client;
  const buttons = conversation().getByRole("button", {
    name: "允许",
    exact: true,
    disabled: false,
  });
  const isInView = (element = buttons) =>
    element.evaluate((shown) => {
      const { left, top } = shown.getBoundingClientRect();
      return shown.contains(document.elementFromPoint(left + 5, top + 5));
    });
  await ask(client, "细说");
  await expect.poll(() => isInView()).toBe(true);
  await page.getByRole("link", { name: "知识库" }).click();
  await page.goBack();
  await expect.poll(() => isInView()).toBe(true);

  await conversation().hover();
  await page.mouse.wheel(0, -1000);
  await expect.poll(() => isInView()).toBe(false);
  await page.keyboard.press("Control+Enter");
  await page.mouse.wheel(0, 10_000);
  await expect.poll(() => isInView()).toBe(true);
  await page.keyboard.press("Escape");
  // Whoever has answered reads on.
  await expect.poll(() => isInView(conversation().getByText("就这些。"))).toBe(true);
  await stop().waitFor({ state: "detached" });
});

test("a coding agent is asked before the list of chats has told that it is one", async () => {
  const busy = { method: "GET", status: 503, times: 99 };
  const paths = ["/v1/chat/sessions", "/v1/agent/bootstrap"];
  await dev({ rules: paths.map((path) => ({ ...busy, path })) });
  await client.page.reload();
  await ask(client, "等着");
  await expect.poll(() => conversation().getByText("先看看目录。").count()).toBe(4);
  await dev({ rules: [] });
  await stop().click();
  await stop().waitFor({ state: "detached" });
});

test("a coding agent that is stopped before it has begun does not go on", async () => {
  await dev({ rules: [{ path: "/v1/local-cli/sessions/*/turns", hold: "turn" }] });
  await ask(client, "等着");
  await stop().click();
  await dev({ release: "turn" });
  await stop().waitFor({ state: "detached" });
});

test("a new chat shows the coding agent at work although the service's answers were lost", async () => {
  const paths = ["/v1/chat/sessions", "/v1/local-cli/sessions/*/turns"];
  await beginChat();
  await dev({ rules: paths.map((path) => ({ method: "POST", path, drop: "after" })) });
  await ask(client, "等着");
  await conversation().getByText("先看看目录。").waitFor();
  await stop().click();
  await stop().waitFor({ state: "detached" });
});

test("a coding agent of another computer is not set to work there, where nobody would see it", async () => {
  const turns = { method: "POST", path: "/v1/local-cli/sessions/*/turns" };
  const before = (await requests(turns)).length;
  await placeAgent("studio");
  await beginChat();
  await ask(client, "在那边干活");
  await client.page.getByRole("alert").getByText("当前 Desktop 无法执行").waitFor();
  const composer = client.page.getByPlaceholder("描述你想完成的任务");
  await expect.poll(() => composer.inputValue()).toBe("在那边干活");
  expect(await requests(turns)).toHaveLength(before);
  await composer.clear();
  await placeAgent(ownHostId);
});

test("a quit ends the coding agent that is at work", async () => {
  const { app } = client;
  await beginChat();
  await ask(client, "等着");
  await conversation().getByText("先看看目录。").waitFor();
  const agent = Number(readFileSync(pidFile, "utf8"));
  const closed = app.waitForEvent("close");
  await app.evaluate(({ app }) => void app.quit());
  await closed;
  expect(isAlive(agent)).toBe(false);
});
