import { expect, test } from "vitest";
import { ask, dev, requests } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient({ reset: true, pace: 0 });

test("whoever has chosen an agent writes to it at once, and answers its questions by keys", async () => {
  const { page } = client;
  await page.getByRole("combobox", { name: "切换数字员工" }).click();
  await page.getByRole("option", { name: "行研小探 Scout" }).click();
  await page.getByRole("listbox").waitFor({ state: "hidden" });
  await page.keyboard.type("ask git log");
  await page.keyboard.press("Enter");

  const conversation = page.getByRole("region", { name: "对话", exact: true });
  await conversation.getByRole("button", { name: "允许", exact: true, disabled: false }).waitFor();
  const [turn] = await requests({ method: "POST", path: "/v1/chat/stream" });
  expect(turn?.body).toMatchObject({
    agentId: "scout",
    messages: [{ parts: [{ text: "ask git log" }] }],
  });

  await page.keyboard.press("Escape");
  await conversation.getByText("好的，已取消。").waitFor();
});

test("a chat goes on with what the user has left it of its own agent's connections", async () => {
  const { page } = client;
  const newChat = page.getByRole("main").getByRole("button", { name: "新对话" });
  const connections = page.getByRole("button", { name: /^MCP/ });
  async function choose(agent: string) {
    await page.getByRole("combobox", { name: "切换数字员工" }).click();
    await page.getByRole("option", { name: agent }).click();
  }
  async function connectionsFor(question: string) {
    await ask(client, question);
    await page.getByText(`收到：${question}`).waitFor();
    await page.getByRole("button", { name: "停止生成" }).waitFor({ state: "detached" });
    const turn = (await requests({ method: "POST", path: "/v1/chat/stream" })).at(-1);
    return (turn?.body as { mcpEffectiveConnectionIds?: string[] })?.mcpEffectiveConnectionIds;
  }

  await newChat.click();
  await choose("行研小探 Scout");
  await expect.poll(() => connections.textContent()).toContain("2/");
  await connections.click();
  for (const name of ["GitHub", "Notion"]) await page.getByRole("checkbox", { name }).click();
  await page.keyboard.press("Escape");
  expect(await connectionsFor("甲")).toBeUndefined();
  await page.getByRole("link", { name: "翻译一段合同" }).click();
  await page.getByRole("link", { name: "甲" }).click();
  expect(await connectionsFor("乙")).toBeUndefined();

  await newChat.click();
  await choose("行研小探 Scout");
  await expect.poll(() => connections.textContent()).toContain("2/");
  await dev({ rules: [{ path: "/v1/agent/bootstrap", delayMs: 500, times: 2 }] });
  await choose("发布管家 Release Steward");
  expect(await connectionsFor("丙")).toBeUndefined();
});

test("a question goes to its own chat's agent, whoever was chosen for the next new chat", async () => {
  const { page } = client;
  await page.getByRole("main").getByRole("button", { name: "新对话" }).click();
  await page.getByRole("combobox", { name: "切换数字员工" }).click();
  await page.getByRole("option", { name: /Codex/ }).click();
  await page.getByRole("heading", { name: /Codex/ }).waitFor();
  // Nobody has told yet who answers in the chat.
  await dev({ rules: [{ path: "/v1/agent/bootstrap", hold: "agent", times: 9 }] });
  await page.getByRole("link", { name: "整理 Beta 反馈" }).click();
  await ask(client, "接着整理");
  await dev({ release: "agent" });
  await page.getByText("收到：接着整理").waitFor();
  const turn = (await requests({ method: "POST", path: "/v1/chat/stream" })).at(-1);
  expect(turn?.body).toMatchObject({ sessionId: "ses01" });
  expect(await requests({ method: "POST", path: "/v1/local-cli/*" })).toEqual([]);
  await dev({ rules: [] });
});

test("what is written and chosen for a new chat waits together, whatever is pressed around it", async () => {
  const { page } = client;
  const newChat = page.getByRole("main").getByRole("button", { name: "新对话" });
  await newChat.click();
  await page.getByRole("combobox", { name: "切换数字员工" }).click();
  await page.getByRole("option", { name: "行研小探 Scout" }).click();
  await page.getByRole("heading", { name: "你好，我是 行研小探 Scout" }).waitFor();
  await page.getByRole("button", { name: /^MCP/ }).click();
  await page.getByRole("checkbox").first().click();
  await page.keyboard.press("Escape");
  const connections = await page.getByRole("button", { name: /^MCP/ }).textContent();
  const file = { name: "notes.txt", mimeType: "text/plain", buffer: Buffer.from("…") };
  await page.locator("input[type=file]").setInputFiles(file);
  await page.getByText("notes.txt").waitFor();
  await page.getByPlaceholder("描述你想完成的任务").fill("看看这个");

  await page.getByRole("link", { name: "同事圈" }).click();
  await page.getByPlaceholder("描述你想完成的任务").waitFor({ state: "detached" });
  await page.goBack();
  // Whoever begins a chat with another agent meanwhile does not find it there.
  await page.getByRole("link", { name: "翻译一段合同" }).click();
  await page.getByRole("combobox", { name: "切换数字员工" }).click();
  await page.getByRole("option", { name: "发布管家 Release Steward" }).click();
  await page.getByRole("heading", { name: "你好，我是 发布管家 Release Steward" }).waitFor();
  expect(await page.getByPlaceholder("描述你想完成的任务").inputValue()).toBe("");
  await newChat.click();
  await page.getByText("notes.txt").waitFor();
  await page.getByRole("heading", { name: "你好，我是 行研小探 Scout" }).waitFor();
  await expect
    .poll(() => page.getByRole("button", { name: /^MCP/ }).textContent())
    .toBe(connections);
  await page.getByPlaceholder("描述你想完成的任务").press("Enter");
  await page
    .getByRole("region", { name: "对话", exact: true })
    .getByText("收到：看看这个")
    .waitFor();
  const turn = (await requests({ method: "POST", path: "/v1/chat/stream" })).at(-1);
  expect(turn?.body).toMatchObject({ agentId: "scout", attachmentIds: [expect.any(String)] });
});

test("the keys lead to every agent of a long list, of which only the beginning is drawn", async () => {
  const { page } = client;
  const agents = Array.from({ length: 90 }, (_, index) => ({
    record: "agent",
    id: `helper${index}`,
    set: {
      organizationId: "qingyu",
      name: index === 70 ? "Zoe" : `助手 ${index}`,
      kind: "AGENT",
      isEnabled: true,
      visibilityScope: "ORG",
      mcpConnectionIds: [],
      subjects: [],
    },
  }));
  await dev({ patch: agents });
  await page.reload();
  const list = page.getByRole("combobox", { name: "切换数字员工" });
  const focused = () => page.locator("[role=option]:focus").textContent();
  const options = page.getByRole("option");

  await list.click();
  await options.first().waitFor();
  expect(await options.count()).toBeLessThan(90);
  await page.keyboard.press("z");
  await expect.poll(focused).toMatch(/Zoe$/);
  await page.keyboard.press("End");
  await expect.poll(focused).toMatch(/助手 89$/);
  await page.keyboard.press("Escape");
});

test("the first agent of an organisation answers in the chat that was open before there was one", async () => {
  const { page } = client;
  const agents = "assistant scout steward reviewer clouddev diary codexqingyu".split(" ");
  await dev({ reset: true, patch: agents.map((id) => ({ record: "agent", id, remove: true })) });
  await page.reload();
  await page.getByRole("main").getByRole("button", { name: "新对话" }).click();
  await page.getByRole("heading", { name: "今天需要我帮你做些什么？" }).waitFor();
  const first = {
    organizationId: "qingyu",
    name: "第一位",
    isEnabled: true,
    isDefaultChatAgent: true,
    visibilityScope: "ORG",
  };
  await dev({ patch: { record: "agent", id: "first", set: first } });
  await ask(client, "有人吗");
  await page.getByText("收到：有人吗").waitFor();
  const turn = (await requests({ method: "POST", path: "/v1/chat/stream" })).at(-1);
  expect(turn?.body).toMatchObject({ agentId: "first" });
});
