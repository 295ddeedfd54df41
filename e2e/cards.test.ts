import { expect, test } from "vitest";
import { ask, dev, requests, startAgain } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient({ pace: 0 });

const cards = () => client.page.locator("article article");
const press = (index: number, name: string) =>
  cards().nth(index).getByRole("button", { name }).click();
const says = (index: number, text: string) => cards().nth(index).getByText(text).first().waitFor();

/** Begins a chat in which the agent shows one card after another. */
async function showCards(...words: string[]) {
  await client.page.getByRole("button", { name: "新对话", exact: true }).first().click();
  for (const [index, word] of words.entries()) {
    await ask(client, `card ${word}`);
    await cards().nth(index).waitFor();
    await client.page.getByRole("button", { name: "停止生成" }).waitFor({ state: "detached" });
  }
}

/** The chats that a test has left behind, with what their cards must still say after a restart. */
const leftBehind: { address: string; texts: string[] }[] = [];

async function saysAll(texts: string[]) {
  for (const [index, text] of texts.entries()) await says(index, text);
}

/** The ids for which the client has asked, in the order of their cards. */
async function idsIn(path: string) {
  const position = path.split("/").lastIndexOf("*");
  const asked = await requests({ method: "GET", path });
  return [...new Set(asked.map((request) => request.path.split("/")[position]))];
}

async function keysSentTo(path: string) {
  const sent = await requests({ method: "POST", path });
  return sent.map(({ body }) => (body as { idempotencyKey: string }).idempotencyKey);
}

const proposals = [
  {
    word: "mcp",
    record: "mcpConnectionDraft",
    status: "/v1/chat/sessions/*/mcp-connection-drafts/*",
    decision: "/v1/chat/sessions/*/mcp-connection-drafts/*/commit",
    confirm: "确认启用（1）",
    confirmed: "已启用，将在下一轮对话可用",
    decline: "暂不启用",
    declined: "你选择了暂不处理这条 MCP 连接提议。",
    // Nothing was sent, so the offer still stands.
    declinedLater: "勾选要启用的连接并选择落点",
    refusal: "人手不足",
    elsewhere: { state: "committed" },
    gone: { expiresAt: "2020-01-01T00:00:00.000Z" },
    closed: "该草案已过期或已在其他端处理",
  },
  {
    word: "message",
    record: "outboundMessage",
    status: "/v1/chat/outbound-approvals/*/status",
    decision: "/v1/chat/outbound-approvals/*/decide",
    confirm: "确认发送",
    confirmed: "已发送",
    decline: "拒绝",
    declined: "已拒绝，未发送",
    refusal: "人手不足",
    elsewhere: { status: "APPROVED" },
    gone: { status: "CANCELLED" },
    closed: "该审批请求不存在或你无权处理。",
  },
  {
    word: "project",
    record: "projectRequest",
    status: "/v1/chat/project-creation-requests/*/status",
    decision: "/v1/chat/project-approval",
    confirm: "通过",
    confirmed: "查看项目时间线",
    decline: "拒绝",
    declined: "创建请求已拒绝",
    refusal: "审批失败：人手不足，可重试",
    elsewhere: { status: "APPROVED" },
    gone: { status: "CANCELLED" },
    closed: "该申请已失效或已在其他端处理",
  },
];

test.each(proposals)("a card of kind $word tells what has become of its request", async (kind) => {
  const { word, record, confirm, confirmed, declined, declinedLater = declined } = kind;
  await showCards(word, word, word, word, word);
  await expect.poll(() => idsIn(kind.status)).toHaveLength(5);
  const ids = await idsIn(kind.status);

  await press(0, confirm);
  await says(0, confirmed);
  await press(1, kind.decline);
  await says(1, declined);

  const error = { error: "人手不足", message: "人手不足" };
  await dev({ rules: [{ method: "POST", path: kind.decision, status: 500, body: error }] });
  await press(2, confirm);
  await says(2, kind.refusal);
  await press(2, confirm);
  await says(2, confirmed);
  const keys = (await keysSentTo(kind.decision)).slice(-2);
  expect(keys[1]).toBe(keys[0]);

  await dev({ patch: { record, id: ids[3], set: kind.elsewhere } });
  await dev({ patch: { record, id: ids[4], set: kind.gone } });
  const texts = [confirmed, declinedLater, confirmed, confirmed, kind.closed];
  leftBehind.push({ address: client.page.url(), texts });
});

test("a proposed event is created or declined", async () => {
  await showCards("propose", "propose");
  await press(0, "确认创建");
  await press(1, "暂不创建");
  const texts = ["查看时间线事件", "你选择了暂不创建这条时间线事件。"];
  await saysAll(texts);
  leftBehind.push({ address: client.page.url(), texts });
});

test("a message that could not be delivered stays open until it is", async () => {
  await showCards("message fail");
  await press(0, "确认发送");
  await says(0, "企业微信没有响应，消息尚未发出");

  await client.page.reload();
  await says(0, "审批已通过，但发送失败，可重试发送");
  const field = cards().getByRole("textbox");
  await field.fill("安装包已经发到各位的邮箱。");
  await client.page.reload();
  await expect.poll(() => field.inputValue()).toBe("安装包已经发到各位的邮箱。");
  await press(0, "确认发送");
  await says(0, "已发送");
  const keys = await keysSentTo("/v1/chat/outbound-approvals/*/decide");
  expect(new Set(keys.slice(-2)).size).toBe(1);
  leftBehind.push({ address: client.page.url(), texts: ["安装包已经发到各位的邮箱。"] });
});

test("a decision whose answer is lost can only be made again, and is carried out once", async () => {
  const cases = [
    { word: "message", path: "*/decide", confirm: "确认发送", decline: "拒绝", text: "已发送" },
    {
      word: "propose",
      path: "*/timeline-events/confirm",
      confirm: "确认创建",
      decline: "暂不创建",
      text: "查看时间线事件",
    },
  ];
  await showCards(...cases.map(({ word }) => word));
  for (const [index, { path, confirm, decline }] of cases.entries()) {
    await dev({ rules: [{ path, drop: "after" }] });
    await press(index, confirm);
    await says(index, "没有收到结果");
    await expect
      .poll(() => cards().nth(index).getByRole("button", { name: decline }).count())
      .toBe(0);
  }
  await client.page.reload();
  for (const [index, { path, confirm, text }] of cases.entries()) {
    await says(index, "没有收到结果");
    await press(index, confirm);
    await says(index, text);
    const [lost, repeated] = (await requests({ path })).slice(-2);
    expect(repeated?.body).toEqual(lost?.body);
  }
});

/** Reads from the service past the client. */
async function read<Reply>(address: string) {
  const { session } = await dev<{ session: { accessToken: string } }>({
    signIn: { user: "linyue" },
  });
  const headers = { Authorization: `Bearer ${session.accessToken}` };
  return (await fetch(`http://127.0.0.1:${address}`, { headers })).json() as Promise<Reply>;
}

async function countEvents(title: string) {
  const path = `/api/events/search?q=${encodeURIComponent(title)}`;
  return (await read<{ events: object[] }>(`3000${path}`)).events.length;
}

/** Gives the answer of a chat another id, as if the service had stored it anew. */
async function replaceAnswer(sessionId: string) {
  const { messages } = await read<{ messages: { id: string; role: string }[] }>(
    `12001/v1/chat/sessions/${sessionId}`,
  );
  const answer = messages.find(({ role }) => role === "assistant");
  await dev({
    patch: [
      { record: "message", id: answer?.id, remove: true },
      { record: "message", id: "storedanew", set: { ...answer, id: "storedanew", sessionId } },
    ],
  });
}

test("a recorded event is created once, in however many panes and messages it stands", async () => {
  await showCards("record");
  await says(0, "查看时间线事件");
  const address = client.page.url();
  await client.page.getByRole("button", { name: "向右分屏" }).click();
  const chats = client.page.getByRole("region", { name: "对话列表" });
  await chats.getByText("card record").click();
  await says(1, "查看时间线事件");

  await replaceAnswer(address.split("/").at(-1) as string);
  await client.page.locator("[data-agent-message-id=storedanew]").nth(1).waitFor();
  await saysAll(["查看时间线事件", "查看时间线事件"]);
  expect(await countEvents("今天确认了修复顺序")).toBe(1);
  leftBehind.push({ address, texts: ["查看时间线事件"] });
});

test("after a restart every card says what has become of it", async () => {
  await client.close();
  await startAgain(client);
  for (const { address, texts } of leftBehind) {
    await client.page.goto(address);
    await saysAll(texts);
  }
  const confirmations = "/v1/chat/sessions/*/timeline-events/confirm";
  expect(await requests({ path: confirmations })).toHaveLength(4);
});

/** Has the client know as little of its cards as one on another computer. */
const forgetDecisions = () =>
  client.page.evaluate(() => {
    for (const key of Object.keys(localStorage)) {
      if (key.startsWith("zavik.desktop.cardDecisions")) localStorage.removeItem(key);
    }
    location.reload();
  });

test("another computer finds the recorded event, and one more that it was taken back", async () => {
  await forgetDecisions();
  const confirmations = "/v1/chat/sessions/*/timeline-events/confirm";
  await expect.poll(() => requests({ path: confirmations })).toHaveLength(5);
  await says(0, "查看时间线事件");
  expect(await countEvents("今天确认了修复顺序")).toBe(1);

  await press(0, "撤销");
  await says(0, "这条时间线事件已被撤销");
  await forgetDecisions();
  await says(0, "这条时间线事件已被撤销");
  expect(await countEvents("今天确认了修复顺序")).toBe(0);
  expect(await requests({ path: "/v1/agent-memory/retract" })).toHaveLength(1);
});
