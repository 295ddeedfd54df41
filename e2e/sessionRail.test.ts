import { expect, test } from "vitest";
import { ask, dev, requests, startAgain } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient();

const rail = () => client.page.getByRole("region", { name: "对话列表" });
const chat = (title: string) => rail().getByRole("listitem").filter({ hasText: title });
const unread = () => rail().locator("li[data-state=unread] a").evaluateAll(titlesOf);
const titlesOf = (links: Element[]) => links.map((link) => link.getAttribute("title"));
const changes = async () =>
  (await requests({ method: "PATCH", path: "/v1/chat/sessions/*" })).map(({ path, body }) => ({
    chat: path.split("/").at(-1),
    ...(body as object),
  }));

/** Somebody goes on with the chat on another device. */
function moveOn(id: string) {
  const set = { updatedAt: new Date().toISOString() };
  return dev({ patch: { record: "chatSession", id, set } });
}

async function rename(title: string, written: string, key: string) {
  await chat(title).hover();
  await chat(title).getByRole("button", { name: "重命名会话" }).click();
  await client.page.keyboard.type(written);
  await client.page.keyboard.press(key);
}

test("a chat that has moved on elsewhere has a dot until it is opened, also after a restart", async () => {
  await chat("Release notes 0.9").waitFor();
  await moveOn("ses02");
  await moveOn("ses03");
  // The user comes back to this computer.
  await client.page.evaluate(() => dispatchEvent(new Event("focus")));
  await expect.poll(unread).toEqual(["Release notes 0.9", "本周竞品动态"]);
  await chat("Release notes 0.9").click();
  await expect.poll(unread).toEqual(["本周竞品动态"]);

  await client.close();
  await startAgain(client);
  await expect.poll(unread).toEqual(["本周竞品动态"]);
  await chat("本周竞品动态").click();
  await expect.poll(unread).toEqual([]);
});

test("a chat is renamed and archived with one request each, and Escape takes a new name back", async () => {
  const archived = chat("一次失败的请求");
  await archived.hover();
  const button = archived.getByRole("button", { name: "归档会话" });
  const place = await button.boundingBox();
  await button.click();
  await archived.waitFor({ state: "detached" });
  // Somebody impatient hits the row that has moved up.
  await client.page.mouse.click((place?.x ?? 0) + 9, (place?.y ?? 0) + 9);
  await rename("翻译一段合同", "合同译文", "Escape");
  await rename("翻译一段合同", "合同翻译", "Enter");
  await chat("合同翻译").waitFor();
  await expect.poll(changes).toEqual([
    { chat: "ses11", archived: true },
    { chat: "ses05", title: "合同翻译" },
  ]);
  expect(await unread()).toEqual([]);
});

test("of two quick renames the second one stands", async () => {
  const renames = { method: "PATCH", path: "/v1/chat/sessions/ses05" };
  await dev({ rules: [{ ...renames, hold: "first" }] });
  const sent = (await changes()).length;
  await rename("合同翻译", "第一稿", "Enter");
  await rename("第一稿", "合同翻译", "Enter");
  await expect.poll(changes).toHaveLength(sent + 1);
  await dev({ release: "first" });
  await expect.poll(changes).toHaveLength(sent + 2);
  expect((await changes()).at(-1)).toEqual({ chat: "ses05", title: "合同翻译" });
});

test("a new name is nothing to read, also when the client starts anew before it is listed", async () => {
  const lists = { method: "GET", path: "/v1/chat/sessions" };
  await dev({ rules: [{ ...lists, hold: "lists", times: 9 }] });
  const sent = (await changes()).length;
  await rename("合同翻译", "合同", "Enter");
  await expect.poll(changes).toHaveLength(sent + 1);
  await client.page.reload();
  await dev({ rules: [], release: "lists" });
  await chat("合同").waitFor();
  expect(await unread()).toEqual([]);
});

test("an answer that goes on while another screen is open is to be read there after", async () => {
  const { page } = client;
  await dev({ pace: 0, holdAnswers: 1000 });
  await chat("整理 Beta 反馈").getByRole("link").click();
  await ask(client, "long");
  await page.getByText("改句子比开会便宜").first().waitFor();
  await page.getByRole("link", { name: "设置" }).click();
  const state = () => chat("整理 Beta 反馈").getAttribute("data-state");
  await expect.poll(state).toBe("running");
  await dev({ release: "answer" });
  await expect.poll(state).toBe("unread");

  const archived = chat("长对话：需求访谈");
  await archived.getByRole("link").click();
  await page.getByRole("link", { name: "设置" }).click();
  await archived.hover();
  await archived.getByRole("button", { name: "归档会话" }).click();
  await archived.waitFor({ state: "detached" });
  expect(new URL(page.url()).hash).toBe("#/settings");
});

test("the list recovers by itself, and tells of a lasting failure above the chats", async () => {
  const failing = { method: "GET", path: "/v1/chat/sessions", status: 503 };
  await dev({ rules: [{ ...failing, times: 2 }] });
  await client.page.reload();
  await chat("整理 Beta 反馈").waitFor();

  // What only a sick service refuses is asked for again, also before anybody could press a button.
  await dev({ rules: [{ ...failing, status: 400, times: 99 }] });
  await rename("整理 Beta 反馈", "Beta 反馈", "Enter");
  const failure = client.page.getByRole("complementary").getByRole("alert");
  await failure.waitFor();
  await expect.poll(() => failure.textContent()).toContain("400");
  expect(await chat("Beta 反馈").count()).toBe(1);
  await dev({ rules: [] });
  await failure.getByRole("button", { name: "刷新" }).click();
  await failure.waitFor({ state: "detached" });
});

test("a chat that was archived without an answer leaves the list all the same", async () => {
  await dev({ rules: [{ method: "PATCH", path: "/v1/chat/sessions/*", drop: "after", times: 2 }] });
  await chat("看看这两张截图").hover();
  await chat("看看这两张截图").getByRole("button", { name: "归档会话" }).click();
  await chat("看看这两张截图").waitFor({ state: "detached" });
});

test("the next chat is archived, too, while the service has yet to answer for the first", async () => {
  await dev({ rules: [{ method: "PATCH", path: "/v1/chat/sessions/ses08", hold: "first" }] });
  const sent = (await changes()).length;
  for (const title of ["Fix flaky tests", "远程控制测试"]) {
    await chat(title).hover();
    await chat(title).getByRole("button", { name: "归档会话" }).click();
  }
  await chat("远程控制测试").waitFor({ state: "detached" });
  await dev({ release: "first" });
  await chat("Fix flaky tests").waitFor({ state: "detached" });
  expect(await changes()).toHaveLength(sent + 2);
});

test("a search finds chats that are too old for the list, and draws many as they are scrolled", async () => {
  const { page } = client;
  const old = Array.from({ length: 250 }, (_, index) => ({
    record: "chatSession",
    id: `old${index}`,
    set: {
      userId: "linyue",
      organizationId: "qingyu",
      title: `旧对话 ${index}`,
      updatedAt: new Date(Date.UTC(2020, 0, 1, 0, index)).toISOString(),
    },
  }));
  await dev({ patch: old });
  await page.getByRole("button", { name: "搜索对话" }).click();
  await page.keyboard.type("旧对话 0");
  await chat("旧对话 0").waitFor();

  await page.keyboard.press("Backspace");
  const rows = rail().getByRole("link");
  await expect.poll(() => rows.count()).toBeLessThan(100);
  const goOn = async () => {
    await rows.last().focus();
    return rows.count();
  };
  await expect.poll(goOn).toBe(250);
  await page.getByRole("button", { name: "关闭搜索" }).click();
});

test("the list comes back by itself once the service answers again", async () => {
  const { page } = client;
  await dev({ rules: [{ path: "/v1/chat/sessions", times: 9, drop: "before" }] });
  await page.reload();
  await rail().getByRole("alert").waitFor();
  await dev({ rules: [] });
  await page.getByRole("link", { name: "插件" }).click();
  await chat("本周竞品动态").waitFor();
});
