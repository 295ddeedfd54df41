import { beforeAll, expect, test } from "vitest";
import { ask, dev, requests } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient({ pace: 0 });

beforeAll(async () => {
  await client.page.getByRole("link", { name: "迁移步骤拆解" }).click();
});

const conversation = () => client.page.getByRole("region", { name: "对话", exact: true });
const composer = () => client.page.getByPlaceholder("描述你想完成的任务");
const turns = async () =>
  (await requests({ method: "POST", path: "/v1/chat/stream" })).map(
    ({ body }) => (body as { messages: { id: string }[] }).messages,
  );

function sayOnPhone(id: string, question: string, answer: string) {
  const message = (role: string, text: string, time: number) => ({
    record: "message",
    id: `${id} ${role}`,
    set: {
      sessionId: "ses04",
      role,
      parts: [{ type: "text", text }],
      createdAt: new Date(Date.now() + time).toISOString(),
      streamStatus: "done",
    },
  });
  return dev({ patch: [message("user", question, 0), message("assistant", answer, 1)] });
}

test("what is said elsewhere appears, and the next question keeps it, also unseen", async () => {
  await conversation().getByRole("article").first().waitFor();
  await sayOnPhone("first", "在手机上问的", "在手机上答的");
  await conversation().getByText("在手机上答的").waitFor();

  const path = "/v1/chat/sessions/ses04";
  await dev({ rules: [{ path, hold: "look" }] });
  await expect.poll(async () => (await requests({ path })).at(-1)?.status).toBeUndefined();
  await sayOnPhone("second", "又问了一句", "又答了一句");
  await ask(client, "回到电脑上");
  await conversation().getByText("收到：回到电脑上").waitFor();
  const ids = (await turns())[0]?.map(({ id }) => id);
  const said = ["first user", "first assistant", "second user", "second assistant"];
  expect(ids?.slice(-5, -1)).toEqual(said);
  expect(await conversation().getByText("又答了一句").count()).toBe(1);
  await dev({ release: "look" });
});

test("what was said is as it was changed elsewhere for whoever comes back", async () => {
  await sayOnPhone("changed", "手机上的问题", "先前的回答");
  await conversation().getByText("先前的回答").waitFor();
  await client.page.getByRole("link", { name: "设置" }).click();
  await sayOnPhone("changed", "手机上的问题", "改过的回答");
  await client.page.goBack();
  await conversation().getByText("改过的回答").waitFor();
  expect(await conversation().getByText("先前的回答").count()).toBe(0);
});

test("a question that the service refuses comes back, in front of what is being written", async () => {
  await dev({
    rules: [{ path: "/v1/chat/stream", status: 503, body: "现在太忙了", hold: "refusal" }],
  });
  await ask(client, "第一句");
  await composer().fill("第句");
  await composer().press("ArrowLeft");
  await dev({ release: "refusal" });
  await client.page.getByRole("alert").getByText("现在太忙了").waitFor();
  await client.page.keyboard.type("二");
  await expect.poll(() => composer().inputValue()).toBe("第一句\n第二句");
  await expect.poll(() => conversation().getByText("第一句").count()).toBe(0);
});

test("a question whose answer is lost on the way is asked once", async () => {
  await dev({ rules: [{ path: "/v1/chat/stream", drop: "after" }] });
  await ask(client, "只问一次");
  await conversation().getByText("收到：只问一次").waitFor();
  await expect.poll(() => composer().inputValue()).toBe("");
  await expect.poll(() => conversation().getByText("只问一次", { exact: true }).count()).toBe(1);
  await expect.poll(() => client.page.getByRole("alert").count()).toBe(0);
});

test("what is being written goes along when the service goes on in another chat", async () => {
  const { app, page } = client;
  await app.evaluate(() => {
    const real = globalThis.fetch;
    globalThis.fetch = (address, init) => {
      if (!String(address).endsWith("/v1/chat/stream")) return real(address, init);
      globalThis.fetch = real;
      const body = { ...JSON.parse(String(init?.body)), sessionId: "ses05" };
      return real(address, { ...init, body: JSON.stringify(body) });
    };
  });
  await dev({ rules: [{ path: "/v1/chat/stream", hold: "turn" }] });
  await ask(client, "在那边继续");
  await composer().fill("接着写");
  await dev({ release: "turn" });
  await expect.poll(() => new URL(page.url()).hash).toBe("#/agent/ses05");
  await conversation().getByText("收到：在那边继续").waitFor();
  expect(await composer().inputValue()).toBe("接着写");
  await composer().clear();
});

test("a chat that is bound to another computer uses no tool of this one", async () => {
  // The list of chats does not know it yet.
  const set = { boundHostId: "studio", updatedAt: new Date().toISOString() };
  await dev({ patch: { record: "chatSession", id: "ses06", set } });
  for (const title of ["看看这两张截图", "远程控制测试"]) {
    await client.page.getByRole("link", { name: title }).click();
    await client.page.getByRole("main").getByText("本机工具仍在该电脑执行").waitFor();
    await ask(client, "run pwd");
    await conversation().getByText("没有成功：请打开并保持 Desktop 在线").waitFor();
  }
});

test("the same letter can be sent again", async () => {
  const asked = (await turns()).length;
  for (const times of [1, 2]) {
    await composer().press("1");
    await composer().press("Enter");
    await expect.poll(async () => (await turns()).length).toBe(asked + times);
    await client.page.getByRole("button", { name: "停止生成" }).waitFor({ state: "detached" });
  }
});

test("a new chat ends no turn of another computer", async () => {
  const { session } = await dev<{ session: { accessToken: string } }>({
    signIn: { user: "linyue" },
  });
  const messages = [{ id: "phone", role: "user", parts: [{ type: "text", text: "wait" }] }];
  const headers = { Authorization: `Bearer ${session.accessToken}` };
  const body = JSON.stringify({ sessionId: "ses12", messages });
  await fetch("http://127.0.0.1:12001/v1/chat/stream", { method: "POST", headers, body });
  await client.page.getByRole("link", { name: "远程控制测试" }).click();
  await conversation().getByText("我先停在这里").waitFor();
  await client.page.getByRole("main").getByRole("button", { name: "新对话" }).click();
  await conversation().getByText("我先停在这里").waitFor({ state: "detached" });
  await ask(client, "你好");
  await conversation().getByText("收到：你好").waitFor();
  expect(await requests({ path: "/v1/chat/sessions/ses12/stop" })).toEqual([]);
});

test("a stop that the service has missed ends its turn later, but none that was begun elsewhere since", async () => {
  const path = "/v1/chat/sessions/ses04";
  const missed = { path: `${path}/stop`, status: 503 };
  const stops = async () => (await requests({ path: missed.path })).map(({ status }) => status);
  const answer = conversation().getByText("我先停在这里");
  async function askAndStop(...rules: object[]) {
    const before = await answer.count();
    await ask(client, "wait");
    await expect.poll(() => answer.count()).toBe(before + 1);
    await dev({ rules });
    await client.page.getByRole("button", { name: "停止生成" }).click();
  }
  await client.page.getByRole("link", { name: "迁移步骤拆解" }).click();
  await askAndStop(missed);
  await expect.poll(stops).toEqual([503, 200]);

  await askAndStop(missed, { path, hold: "look" });
  const looks = async () => (await requests({ path })).map(({ status }) => status);
  await expect.poll(async () => (await looks()).at(-1)).toBeUndefined();
  await sayOnPhone("third", "在手机上继续", "在手机上又答了");
  const before = (await looks()).length;
  await dev({ release: "look" });
  await expect.poll(async () => (await looks()).length).toBeGreaterThan(before);
  expect(await stops()).toEqual([503, 200, 503]);
});
