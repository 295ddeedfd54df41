import { expect, test } from "vitest";
import { ask, crashService, dev, requests, signIn, signOut, startAgain } from "./client";
import { signedInClient } from "./signedInClient";

/** In the page. */
declare const window: Required<Window>;

const now = new Date().toISOString();
const client = signedInClient({ reset: { now } });

const button = (name: string) => client.page.getByRole("button", { name, exact: true });
const text = () => client.page.locator(".document-rich-editor__content");
const saves = async () =>
  (await requests({ method: "PATCH", path: "/v1/documents/by-id/*" })).map(
    ({ body }) => body as { body: string; expectedUpdatedAt?: string },
  );

async function open(title: string) {
  const { page } = client;
  await page.getByTitle("知识库", { exact: true }).click();
  await page.getByRole("searchbox").fill(title);
  await page.getByRole("link", { name: title }).first().click();
  await text().waitFor();
}

/** Types at the beginning of the open document. */
async function write(words: string) {
  await button("编辑").dblclick();
  await expect.poll(() => text().locator(":focus").count()).toBe(1);
  await client.page.keyboard.type(words);
}

/** An input method shows what it composes at the cursor; answers how it puts the word in place of it. */
async function compose(...letters: string[]) {
  const inputMethod = await client.page.context().newCDPSession(client.page);
  for (const text of letters) {
    const caret = { selectionStart: text.length, selectionEnd: text.length };
    await inputMethod.send("Input.imeSetComposition", { text, ...caret });
  }
  return (text: string) => inputMethod.send("Input.insertText", { text });
}

/** Somebody else saves the document; answers when. */
async function changeElsewhere(id: string, body: string) {
  const updatedAt = new Date().toISOString();
  await dev({ patch: { record: "document", id, set: { body, updatedAt } } });
  return updatedAt;
}

test("the library is browsed and searched, and a new document opens at once", async () => {
  const { page } = client;
  await page.getByRole("link", { name: "知识库", exact: true }).click();
  await page.getByRole("link", { name: "新人手册" }).waitFor();
  await page.getByRole("link", { name: "二季度 OKR" }).waitFor({ state: "detached" });
  await page.getByRole("button", { name: /^草稿/ }).click();
  await page.getByRole("link", { name: "二季度 OKR" }).waitFor();

  await page.getByRole("searchbox").fill("travel");
  await page.getByRole("link", { name: "差旅报销指南" }).waitFor();
  await expect.poll(() => page.locator("main li").count()).toBe(1);
  expect(await page.getByText("暂无未归档项目").count()).toBe(0);
  await page.getByRole("searchbox").fill("nowhere");
  await page.getByText("没有找到匹配的文档").waitFor();
  await page.getByRole("searchbox").fill("");

  await dev({ rules: [{ path: "/v1/documents/browse", status: 403, body: { error: "x" } }] });
  await page.getByRole("button", { name: /桌面端$/ }).click();
  await page.getByRole("alert").getByRole("button").click();
  await page.getByRole("navigation", { name: "当前位置" }).getByText("桌面端").waitFor();
  await page.getByRole("main").getByRole("button", { name: "归档" }).click();
  await page.getByText("此文件夹下暂无文档。").waitFor();

  await button("新建").click();
  await page.getByRole("heading", { name: "未命名文档" }).waitFor();
  await expect.poll(() => page.locator(":focus").textContent()).toBe("编辑");
  await page.getByText("归档").waitFor();
  // Faster than the lines are drawn.
  const lines = Array.from({ length: 30 }, (_, number) => `${number}。`);
  await write(lines[0] ?? "");
  for (const line of lines.slice(1)) {
    await page.keyboard.press("Enter");
    await page.keyboard.type(line);
  }
  await expect.poll(() => text().locator("p").allTextContents()).toEqual(lines);
  await button("删除").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "确认" }).click();
  await page.getByRole("heading", { name: "知识库" }).waitFor();
});

test("a search finds what lies in other folders, and the way back leads to it", async () => {
  const { page } = client;
  const search = page.getByRole("searchbox");
  const found = page.getByRole("link", { name: "差旅报销指南" });
  await dev({ patch: { record: "document", id: "travel", set: { folderId: "auroraarchive" } } });
  await dev({ rules: [{ path: "/api/documents", status: 403 }] });
  await page.getByTitle("知识库", { exact: true }).click();
  await search.fill("指南");
  await page.getByRole("alert").getByRole("button").click();
  await found.getByText("桌面端 / 归档").waitFor();

  // The page has the one, the service finds both.
  await dev({ patch: { record: "document", id: "handbook", set: { title: "新人指南" } } });
  await button("刷新").click();
  await page.getByRole("link", { name: "新人指南" }).first().waitFor();
  const titles = () => page.locator("main li h3").allTextContents();
  await expect.poll(titles).toEqual(["新人指南", "新人指南", "差旅报销指南"]);
  await dev({ patch: { record: "document", id: "handbook", set: { title: "新人手册" } } });

  await found.click();
  await text().waitFor();
  await page.goBack();
  await found.waitFor();
  expect(await search.inputValue()).toBe("指南");
});

test.each([
  { choice: "保留本地并覆盖", kept: "我的。" },
  { choice: "放弃本地改动", kept: "别人的。" },
])(
  "when two have changed a document, both texts are safe until somebody decides: $choice",
  async ({ choice, kept }) => {
    await open("会议约定");
    const reads = () => requests({ method: "GET", path: "/v1/documents/by-slug/*" });
    const before = (await reads()).length;
    await write("我的。");
    // Up to here, the edit takes along what others write.
    await expect.poll(async () => (await reads())[before]?.status).toBe(200);
    const changedAt = await changeElsewhere("meetingrules", "别人的。");
    await button("保存").click();
    await client.page.getByText("这篇文档在你离线编辑期间被其他人更新了").waitFor();
    const basedOn = (await saves()).at(-1)?.expectedUpdatedAt ?? "";
    expect(Date.parse(basedOn)).toBeLessThan(Date.parse(changedAt));
    await button(choice).click();
    await client.page.getByRole("alert").waitFor({ state: "detached" });
    await expect.poll(() => text().textContent()).toMatch(new RegExp(`^${kept}`));
    await open("会议约定");
    await expect.poll(() => text().textContent()).toMatch(new RegExp(`^${kept}`));
  },
);

test("who comes back to an open document, or edits it, has what others have changed", async () => {
  await open("会议约定");
  await changeElsewhere("meetingrules", "陈默刚改的。");
  await client.page.evaluate(() => dispatchEvent(new Event("focus")));
  await text().getByText("陈默刚改的。").waitFor();
  await changeElsewhere("meetingrules", "又改了。");
  // It comes in the middle of the first word.
  await dev({ rules: [{ path: "/v1/documents/by-slug/*", delayMs: 500 }] });
  const reads = () => requests({ method: "GET", path: "/v1/documents/by-slug/*" });
  const before = (await reads()).length;
  await write("");
  const take = await compose("w", "wo");
  await expect.poll(async () => (await reads())[before]?.status).toBe(200);
  await compose("woy", "woye");
  await take("我也");
  await text().getByText("我也又改了。").waitFor();
  await client.page.keyboard.type("要改");
  await button("保存").click();
  await expect.poll(async () => (await saves()).at(-1)?.body).toBe("我也要改又改了。");
  await button("编辑").waitFor();
});

test("neither a word that an input method drops nor quick keys take the cursor out of its task", async () => {
  const { page } = client;
  await open("会议约定");
  await changeElsewhere("meetingrules", "- [ ] 定时间\n- [ ] 定地点");
  await page.evaluate(() => dispatchEvent(new Event("focus")));
  await text().getByText("定地点").first().waitFor();
  await write("再");
  await compose("shijian", "");
  await page.keyboard.type("次");
  // Faster than the line is drawn that is left.
  for (const key of ["End", "ArrowRight", "ArrowLeft"]) await page.keyboard.press(key);
  await page.keyboard.type("！");
  await button("保存").click();
  await expect.poll(async () => (await saves()).at(-1)?.body).toMatch(/^- \[ \] 再次定时间！/);
  await button("编辑").waitFor();
});

test("what an agent proposes is decided in the text, beside what others have changed since", async () => {
  const { page } = client;
  const marks = () => text().locator("[data-hunk-id]").allTextContents();
  const rule = "不在周五发布，也不在长假前一天发布。";
  await changeElsewhere("releaseplaybook", `第一批 20 人，**观察两小时**。\n\n${rule}`);
  await button("新对话").first().click();
  await ask(client, "card revision");
  await page.getByRole("link", { name: "请回到文档详情页查看并确认修订。" }).click();
  await expect.poll(marks).toHaveLength(4);

  await changeElsewhere("releaseplaybook", `第一批 50 人，**观察两小时**。\n\n${rule}`);
  await text().getByText("只在周一到周三发布").click();
  await button("忽略").click();
  // The second press of a double click is not meant for the passage that comes next.
  await button("忽略").click({ force: true });
  await expect.poll(marks).toEqual(["两", "四"]);
  await button("采纳").click();
  await text().getByText("第一批 50 人，观察四小时。").waitFor();
  await page.getByRole("region", { name: "修订建议" }).waitFor({ state: "detached" });
  expect(await marks()).toEqual([]);
  expect((await saves()).at(-1)?.body).toBe(`第一批 50 人，**观察四小时**。\n\n${rule}`);
});

/** Saves a document while nothing reaches the service. */
async function writeOffline(words: string) {
  await open("新人手册");
  await dev({ rules: [{ path: "/*", drop: "before", times: 1000 }] });
  await write(words);
  await button("保存").click();
  await client.page.getByText("改动已保存在本机").waitFor();
}

test("what is written without a connection waits for its writer alone, also over a restart", async () => {
  await writeOffline("夜里写的。");
  await client.close();
  await crashService();
  await dev({ reset: { now } });
  await dev({ rules: [{ path: "/v1/documents/by-id/*", status: 503, times: 1000 }] });

  await startAgain(client);
  await signOut(client, "林悦");
  await signIn(client, "suqing");
  await open("新人手册");
  await text().getByText(/^欢迎/).waitFor();

  await signOut(client, "苏晴");
  await dev({ rules: [] });
  await signIn(client);
  await open("新人手册");
  await text()
    .getByText(/^夜里写的。/)
    .waitFor();
  await expect.poll(async () => (await saves()).at(-1)?.body).toMatch(/^夜里写的。/);
  const drafts = () =>
    client.page.evaluate(() =>
      Object.entries(localStorage)
        .filter(([key]) => key.startsWith("zavik.desktop.docOffline"))
        .flatMap(([, stored]) => (stored === "{}" ? [] : [stored])),
    );
  await expect.poll(drafts).toEqual([]);
});

test("it follows with the next answer of a service of whose return nothing tells", async () => {
  await writeOffline("车上写的。");
  await dev({ rules: [] });
  // The document is not opened again.
  await client.page.getByTitle("同事圈", { exact: true }).click();
  await expect.poll(async () => (await saves()).at(-1)?.body).toMatch(/^车上写的。/);
});

test("what was being written when the client was killed is still being written, unless it was let go", async () => {
  await open("新人手册");
  await write("写到一半。");
  const killed = client.app.waitForEvent("close");
  await client.page.waitForTimeout(500);
  client.app.process().kill("SIGKILL");
  await killed;

  await startAgain(client);
  await open("新人手册");
  await text()
    .getByText(/^写到一半。/)
    .waitFor();
  await button("保存").waitFor();
  expect((await saves()).at(-1)?.body ?? "").not.toMatch(/^写到一半。/);

  const quit = client.app.waitForEvent("close");
  void client.page.evaluate(() => void window.api.quit());
  await button("确认").click();
  await quit;
  await startAgain(client);
  await open("新人手册");
  await button("编辑").waitFor();
  expect(
    await text()
      .getByText(/^写到一半。/)
      .count(),
  ).toBe(0);
});
