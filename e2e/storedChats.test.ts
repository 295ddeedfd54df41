import { expect, test } from "vitest";
import { dev, requests, signIn, signOut, startAgain } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient();

/** Opens a chat of the rail; what it shows arrives later. */
async function read(title: string) {
  const rail = client.page.getByRole("region", { name: "对话列表" });
  await rail.getByRole("listitem").filter({ hasText: title }).click();
  return client.page.locator("[data-agent-message-id]");
}

// The forms in which messages have been stored over time.
test.each<[form: string, title: string, shown: string[]]>([
  ["saved parts", "整理 Beta 反馈", ["思考了几秒", "3 个工具调用", "离线草稿的提示", "范围以昨天"]],
  ["steps that add up to the answer", "本周竞品动态", ["更新日志", "web search", "五人团队"]],
  ["steps that do not", "Release notes 0.9", ["list pull requests", "What's new in 0.9"]],
  ["texts of steps", "迁移步骤拆解", ["先确认哪些扩展", "再看上次演练", "停掉写入"]],
  ["plain texts", "翻译一段合同", ["哪一方想结束合作", "正式签字的版本"]],
  [
    "a coding agent's parts",
    "Fix flaky tests",
    ["gpt-5-codex", "思考了几秒", "shell", "Two events"],
  ],
  ["an answer that broke off", "一次失败的请求", ["2 个工具调用", "这次只取"]],
])("shows %s in their order", async (_form, title, shown) => {
  const answer = (await read(title)).last();
  await answer.getByText(shown.at(-1) ?? "").waitFor();
  const written = (await answer.textContent()) ?? "";
  const places = shown.map((text) => written.indexOf(text));
  expect(places).toEqual(places.toSorted((one, other) => one - other));
  expect(Math.min(...places)).toBeGreaterThanOrEqual(0);
  expect(written).not.toContain("npm warn");
});

test("tells what each call of a tool has done", async () => {
  const answer = (await read("一次失败的请求")).last();
  await answer.getByRole("button", { name: "2 个工具调用" }).click();
  await answer.getByText("日志服务没有响应（504）").waitFor();
  await answer.getByRole("button", { name: "执行命令" }).click();
  await answer.getByText("rm -r logs/old").waitFor();
});

test("draws a long conversation to its beginning, with its days told apart", async () => {
  const rows = await read("长对话：需求访谈");
  await rows.nth(79).waitFor();
  expect(await rows.first().textContent()).toContain("我要访谈五位客服主管");
  expect(await client.page.locator("main p > time").count()).toBeGreaterThan(1);
});

test("a chat that is opened while the service is down comes later by itself", async () => {
  const refused = { method: "GET", status: 503, times: 1000 };
  const paths = ["/v1/agent/bootstrap", "/v1/chat/sessions/ses06"];
  await dev({ rules: paths.map((path) => ({ ...refused, path })) });
  const rows = await read("看看这两张截图");
  const failure = client.page.getByRole("main").getByRole("alert");
  await failure.waitFor();
  await dev({ rules: [] });
  await rows.first().waitFor();
  await failure.waitFor({ state: "detached" });
});

test("what is not sent yet is there again after a restart, for its writer alone", async () => {
  const composer = () => client.page.getByPlaceholder("描述你想完成的任务");
  const newChat = () =>
    client.page.getByRole("complementary").getByRole("button", { name: "新对话" }).click();
  /** Opens the first discussion of the feed. */
  async function comment() {
    await client.page.getByRole("link", { name: "同事圈" }).click();
    const event = client.page.getByRole("main").getByRole("listitem").first();
    await event.getByRole("button", { name: /^评论( ·|$)/ }).click();
    return event.getByRole("textbox").last();
  }
  await read("整理 Beta 反馈");
  await composer().fill("第一行\n第二行");
  await (await comment()).fill("这里还差一句");
  await newChat();
  await composer().fill("新的问题");

  await client.close();
  await startAgain(client);
  await expect.poll(() => composer().inputValue()).toBe("新的问题");
  await read("整理 Beta 反馈");
  await expect.poll(() => composer().inputValue()).toBe("第一行\n第二行");
  const writtenComment = await comment();
  await expect.poll(async () => (await writtenComment.innerText()).trim()).toBe("这里还差一句");

  await signOut(client, "林悦");
  await signIn(client, "chenmo");
  await newChat();
  expect(await composer().inputValue()).toBe("");
  expect((await (await comment()).innerText()).trim()).toBe("");
  await signOut(client, "陈默");
  await signIn(client);
});

test("a chat that is deleted elsewhere says so, and is asked for no more", async () => {
  const { page } = client;
  await page.clock.install();
  await read("翻译一段合同");
  const main = page.getByRole("main");
  await main.getByText("正式签字的版本").waitFor();
  await dev({ patch: { record: "chatSession", id: "ses05", remove: true } });
  await main.getByRole("alert").getByText("内容不存在").waitFor();
  await page.getByRole("link", { name: "翻译一段合同" }).waitFor({ state: "detached" });
  await page.clock.runFor(20_000);
  await (await read("整理 Beta 反馈")).last().getByText("范围以昨天").waitFor();
  const looks = await requests({ path: "/v1/chat/sessions/ses05" });
  expect(looks.filter(({ status }) => status === 404)).toHaveLength(1);
});
