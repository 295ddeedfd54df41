import { expect, test } from "vitest";
import { ask, dev, requests, switchOrganization } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient({ pace: 0 });

const composer = () => client.page.getByPlaceholder("描述你想完成的任务");
const conversation = () => client.page.getByRole("region", { name: "对话", exact: true });
const sent = async () =>
  (await requests({ method: "POST", path: "/v1/chat/stream" })).map(
    ({ body }) => body as { sessionId?: string; agentId?: string; messages: { parts: object[] }[] },
  );

test("a new chat learns its session from its first answer, and goes on in it", async () => {
  const { page } = client;
  await page.getByRole("heading", { name: "你好，我是青屿科技的默认助手" }).waitFor();
  const entries = await page.evaluate(() => history.length);
  await ask(client, "wait");
  await conversation().getByText("我先停在这里，等你继续。").waitFor();
  await expect.poll(() => new URL(page.url()).hash).toMatch(/^#\/agent\/\w+$/);
  const sessionId = page.url().split("/").at(-1) as string;
  expect(await page.evaluate(() => history.length)).toBe(entries);
  expect(await requests({ method: "GET", path: `/v1/chat/sessions/${sessionId}` })).toEqual([]);

  const stop = page.getByRole("button", { name: "停止生成" });
  const place = await stop.boundingBox();
  await composer().fill("第二个");
  await dev({ release: sessionId });
  await stop.waitFor({ state: "detached" });
  // This was to stop the turn. It sends nothing half written.
  await page.mouse.click((place?.x ?? 0) + 9, (place?.y ?? 0) + 9);
  await ask(client, "第二个问题");
  await conversation().getByText("收到：第二个问题").waitFor();
  const [first, second, ...others] = await sent();
  expect(others).toEqual([]);
  expect(first).toMatchObject({ agentId: "assistant" });
  expect(first).not.toHaveProperty("sessionId");
  expect(second).toMatchObject({ sessionId });
  expect(second).not.toHaveProperty("agentId");
  expect(second?.messages).toHaveLength(3);
});

test("a new chat whose first answer was lost goes on, and is not begun a second time", async () => {
  const { page } = client;
  await page.getByRole("main").getByRole("button", { name: "新对话" }).click();
  const lost = { path: "/v1/chat/stream", drop: "after" };
  const busy = { method: "GET", path: "/v1/chat/sessions", status: 503, times: 99 };
  await dev({ rules: [lost, busy] });
  const asked = (await sent()).length + 1;
  await ask(client, "只开一个对话");
  await expect.poll(() => composer().inputValue()).toBe("只开一个对话");
  await composer().press("Enter");
  await page.getByRole("main").getByRole("alert").getByText("(503)").waitFor();
  await dev({ rules: [] });
  await conversation().getByText("收到：只开一个对话").waitFor();
  await expect.poll(() => new URL(page.url()).hash).toMatch(/^#\/agent\/\w+$/);
  await expect.poll(() => composer().inputValue()).toBe("");
  await expect.poll(() => page.getByRole("alert").count()).toBe(0);
  expect(await sent()).toHaveLength(asked);
});

test("a new chat whose session no answer names is found by its question", async () => {
  const { page } = client;
  await page.getByRole("main").getByRole("button", { name: "新对话" }).click();
  await dev({ rules: [{ path: "/v1/chat/stream", without: "X-Chat-Session-Id" }] });
  await ask(client, "没说叫什么");
  await conversation().getByText("收到：没说叫什么").waitFor();
  await expect.poll(() => new URL(page.url()).hash).toMatch(/^#\/agent\/\w+$/);
  const sessionId = page.url().split("/").at(-1);
  await ask(client, "接着说");
  await conversation().getByText("收到：接着说").waitFor();
  expect((await sent()).at(-1)).toMatchObject({ sessionId });
});

test("what has arrived without an answer is asked once, also by whoever stops and goes on", async () => {
  const { page } = client;
  const newChat = page.getByRole("main").getByRole("button", { name: "新对话" });
  const stop = page.getByRole("button", { name: "停止生成" });
  const lost = { path: "/v1/chat/stream", drop: "after" };
  const chats = { method: "GET", path: "/v1/chat/sessions" };
  await newChat.click();
  await dev({ rules: [lost, { ...chats, hold: "look", times: 99 }] });
  await ask(client, "已经到了");
  await expect.poll(() => composer().inputValue()).toBe("已经到了");
  await ask(client, "已经到了\n还有这个");
  await stop.click();
  await dev({ rules: [], release: "look" });
  await expect.poll(() => composer().inputValue()).toBe("还有这个");
  await composer().fill("");

  const asked = (await sent()).length;
  await newChat.click();
  await dev({ rules: [{ ...lost, hold: "turn" }] });
  await ask(client, "也到了");
  await expect.poll(async () => (await sent()).length).toBe(asked + 1);
  await stop.click();
  await ask(client, "再问一个");
  await dev({ release: "turn" });
  await conversation().getByText("收到：再问一个").waitFor();
  expect((await sent()).at(-1)).toHaveProperty("sessionId");
  await expect.poll(() => composer().inputValue()).toBe("");
});

test("a question without an answer is neither lost nor asked twice by a restart", async () => {
  const { page } = client;
  const newChat = page.getByRole("main").getByRole("button", { name: "新对话" });
  const turn = { path: "/v1/chat/stream" };
  const asked = (await sent()).length;
  await newChat.click();
  const busy = { method: "GET", path: "/v1/chat/sessions", status: 503, times: 99 };
  await dev({ rules: [{ ...turn, drop: "after" }, busy] });
  await ask(client, "已经到了");
  await expect.poll(() => composer().inputValue()).toBe("已经到了");
  await page.reload();
  await dev({ rules: [] });
  await conversation().getByText("收到：已经到了").waitFor();
  await expect.poll(() => composer().inputValue()).toBe("");
  expect(await sent()).toHaveLength(asked + 1);

  await newChat.click();
  await dev({ rules: [{ ...turn, hold: "turn", status: 503 }] });
  await ask(client, "还没到");
  await expect.poll(async () => (await sent()).length).toBe(asked + 2);
  await page.getByRole("button", { name: "停止生成" }).click();
  await ask(client, "等着的");
  await page.reload();
  await expect.poll(() => composer().inputValue()).toBe("还没到\n等着的");
  await dev({ release: "turn" });
});

test("a question on its way gets there although the user leaves, or waits in the composer", async () => {
  const { page } = client;
  const leaveAndReturn = async () => {
    await page.getByRole("link", { name: "同事圈" }).click();
    await composer().waitFor({ state: "detached" });
    await dev({ release: "turn" });
    await expect
      .poll(async () => (await requests({ path: "/v1/chat/stream" })).at(-1)?.status)
      .toBeDefined();
    await page.goBack();
  };
  const turn = { path: "/v1/chat/stream", hold: "turn" };
  await page.getByRole("main").getByRole("button", { name: "新对话" }).click();
  await dev({ rules: [turn] });
  await ask(client, "马上回来");
  await leaveAndReturn();
  await conversation().getByText("收到：马上回来").waitFor();

  await page.getByRole("complementary").getByRole("button", { name: "新对话" }).click();
  await dev({ rules: [{ ...turn, status: 503, body: "现在太忙了" }] });
  await ask(client, "这次没成");
  await leaveAndReturn();
  await expect.poll(() => composer().inputValue()).toBe("这次没成");
});

test("a question on its way while the organisation is switched is asked once", async () => {
  await client.page.getByRole("main").getByRole("button", { name: "新对话" }).click();
  await dev({ rules: [{ path: "/v1/chat/stream", hold: "turn" }] });
  await ask(client, "别问两遍");
  await expect.poll(async () => JSON.stringify((await sent()).at(-1))).toContain("别问两遍");
  await switchOrganization(client, "Harbor Lab 港湾实验室");
  await dev({ release: "turn" });
  await switchOrganization(client, "青屿科技");
  await conversation().getByText("收到：别问两遍").waitFor();
  await expect.poll(() => composer().inputValue()).toBe("");
});

test("what was on its way for earlier chats stays out of a new one", async () => {
  const { page } = client;
  const rail = page.getByRole("complementary");
  const newChat = page.getByRole("main").getByRole("button", { name: "新对话" });
  await newChat.click();
  await dev({ rules: [{ path: "/v1/chat/stream", hold: "turn" }] });
  await ask(client, "先问这个");
  await rail.getByRole("link", { name: "翻译一段合同" }).click();
  await conversation().getByRole("article").first().waitFor();
  await dev({ rules: [{ path: "/api/chat/attachments", hold: "upload" }] });
  const file = { name: "notes.txt", mimeType: "text/plain", buffer: Buffer.from("…") };
  await page.locator("input[type=file]").setInputFiles(file);
  await newChat.click();
  await composer().fill("再想想");

  await dev({ release: "upload" });
  await expect
    .poll(async () => (await requests({ path: "/api/chat/attachments" }))[0]?.status)
    .toBe(200);
  await dev({ release: "turn" });
  await rail.getByRole("link", { name: "先问这个" }).waitFor();
  expect(new URL(page.url()).hash).toBe("#/agent");
  expect(await composer().inputValue()).toBe("再想想");
  expect(await page.getByText("notes.txt").count()).toBe(0);
});

test("what is written in a new chat outlasts the presses around it", async () => {
  const newChat = client.page.getByRole("main").getByRole("button", { name: "新对话" });
  await newChat.click();
  await composer().fill("写了五分钟");
  await newChat.click();
  expect(await composer().inputValue()).toBe("写了五分钟");

  await client.page.getByRole("button", { name: "介绍一下你能做什么" }).click();
  await expect.poll(() => composer().inputValue()).toBe("请介绍一下你能帮我做什么？");
  await client.page.keyboard.press("ControlOrMeta+Z");
  await expect.poll(() => composer().inputValue()).toBe("写了五分钟");
});

test("the first question goes out once more when the service refuses the sign-in's token", async () => {
  await client.page.getByRole("main").getByRole("button", { name: "新对话" }).click();
  await dev({ revoke: "access" });
  await ask(client, "还认得我吗");
  await conversation().getByText("收到：还认得我吗").waitFor();
});

test("a new chat begins although the service cannot list the others", async () => {
  const { page } = client;
  const newChat = page.getByRole("main").getByRole("button", { name: "新对话" });
  await dev({ rules: [{ method: "GET", path: "/v1/chat/sessions", status: 500, times: 99 }] });
  await page.reload();
  await newChat.click();
  await ask(client, "列表坏了");
  await conversation().getByText("收到：列表坏了").waitFor();
});
