import { expect, test } from "vitest";
import { dev, requests } from "./client";
import { signedInClient } from "./signedInClient";

const TITLE = "桌面端周会：Beta 范围与分工";
const MILESTONE = "第 100 位 Beta 用户";
const client = signedInClient();

const screen = () => client.page.getByRole("main");
const button = (name: string) => screen().getByRole("button", { name, exact: true });
const press = (name: string) => button(name).click();

async function openFromFeed(title: string) {
  await client.page.getByRole("link", { name: "同事圈" }).click();
  await screen()
    .getByRole("button", { name: `打开事件：${title}` })
    .click();
  await screen().getByRole("heading", { name: title, level: 1 }).waitFor();
}

/** What the client has stored of an event. */
async function savedContents(id = "*") {
  const sent = await requests({ method: "PATCH", path: `/api/events/${id}/content` });
  return sent.map(({ body }) => body as Record<string, string>);
}

test("a task is ticked in the text, and springs back when that is refused", async () => {
  await openFromFeed(TITLE);
  const task = screen().getByRole("checkbox", { name: /周航/ });
  await task.click();
  await expect.poll(() => task.isChecked()).toBe(true);
  await expect.poll(savedContents).toHaveLength(1);
  // One tick at a time: the others wait for the answer.
  await expect.poll(() => task.getAttribute("aria-busy")).toBe("false");
  const [saved] = await savedContents();
  expect(saved).toMatchObject({ kind: "SILENT" });
  expect(saved?.editSummary).toMatch(/^更新核对项：周航/);
  expect(saved?.body).toContain("- [x] 周航：修复 Windows 托盘图标\n- [ ] Tomás");

  await dev({ rules: [{ method: "PATCH", path: "/api/events/*", status: 403, body: {} }] });
  const next = screen().getByRole("checkbox", { name: /Tomás/ });
  await next.click();
  const refusal = client.page.getByText("无法更新核对项，请稍后重试");
  await refusal.waitFor();
  await expect.poll(() => next.isChecked()).toBe(false);
  await refusal.waitFor({ state: "detached" });
});

test("an edit is kept through a refusal, and saved with a note", async () => {
  const { page } = client;
  await press("编辑");
  const save = screen().getByRole("button", { name: "保存", exact: true });
  const title = screen().locator("#event-detail-title");
  await title.fill(`${TITLE}！`);
  await title.fill(TITLE);
  await expect.poll(() => save.isDisabled()).toBe(true);
  await title.fill("第二次周会");
  await save.click();

  const dialog = page.getByRole("dialog", { name: "保存修订" });
  await dialog.getByRole("radio", { name: /记为阶段性进展/ }).click();
  await expect.poll(() => dialog.getByRole("button", { name: "保存" }).isDisabled()).toBe(true);
  await dialog.getByRole("textbox").fill(" 第二轮开始 ");
  const refusal = { status: 409, body: { error: "正在归档" } };
  await dev({ rules: [{ method: "PATCH", path: "/api/events/*", ...refusal }] });
  await dialog.getByRole("textbox").press("Enter");
  await dialog.getByText("正在归档").waitFor();
  await dialog.getByRole("textbox").press("Enter");
  await screen().getByRole("heading", { name: "第二次周会", level: 1 }).waitFor();
  await screen().getByText("第二轮开始").waitFor();
  // One's own progress is no news for oneself.
  const marks = { method: "POST", path: "/v1/events/by-id/*/read" };
  await expect.poll(async () => (await requests(marks)).length).toBe(2);
  const last = (await savedContents()).at(-1);
  expect(last).toMatchObject({ kind: "PROGRESS", editSummary: "第二轮开始" });
});

test("a change whose answer is lost is neither called failed nor made twice", async () => {
  const lost = { method: "PATCH", path: "/api/events/*", drop: "after" };
  await dev({ rules: [{ ...lost, hold: "answer" }] });
  const task = screen().getByRole("checkbox", { name: /林悦/ });
  await task.click();
  await expect.poll(() => task.getAttribute("aria-busy")).toBe("true");
  await dev({ release: "answer" });
  await expect.poll(() => task.getAttribute("aria-busy")).toBe("false");
  await expect.poll(() => task.isChecked()).toBe(true);
  expect(await client.page.getByText("无法更新核对项").count()).toBe(0);

  // The focus has come back to the bell once, and is not to go there again.
  await client.page.getByRole("button", { name: "通知" }).click();
  await client.page.getByRole("menu").waitFor();
  await client.page.keyboard.press("Escape");
  await client.page.getByRole("menu").waitFor({ state: "detached" });
  await press("编辑");
  await screen().locator("#event-detail-title").fill("第三次周会");
  await press("保存");
  const dialog = client.page.getByRole("dialog", { name: "保存修订" });
  await dialog.getByRole("radio", { name: /记为阶段性进展/ }).click();
  await dialog.getByRole("textbox").fill("第三轮开始");
  await dev({ rules: [lost] });
  await dialog.getByRole("textbox").press("Enter");
  await screen().getByRole("heading", { name: "第三次周会", level: 1 }).waitFor();
  await screen().getByText("第三轮开始").waitFor();
  await expect.poll(() => button("编辑").locator(":scope:focus").count()).toBe(1);
});

test("what others have written meanwhile stays, whatever else is saved", async () => {
  const write = (set: object) => dev({ patch: { record: "event", id: "evt01", set } });
  await write({ body: "陈默的开头\n\n- [ ] 陈默的任务\n- [ ] Tomás：补齐离线草稿的中英文提示" });
  await screen().getByRole("checkbox", { name: /Tomás/ }).click();
  await screen().getByText("陈默的开头").waitFor();
  await expect
    .poll(async () => (await savedContents()).at(-1)?.body)
    .toBe("陈默的开头\n\n- [ ] 陈默的任务\n- [x] Tomás：补齐离线草稿的中英文提示");

  await write({ summary: "陈默的摘要" });
  await press("编辑");
  await expect
    .poll(() => screen().locator("#event-detail-summary").inputValue())
    .toBe("陈默的摘要");
  await screen().locator("#event-detail-title").fill("第四次周会");
  await write({ body: "陈默的正文" });
  // Also when the service can't tell at first.
  await dev({ rules: [{ method: "GET", path: "/v1/events/by-id/evt01", status: 503 }] });
  await press("保存");
  await client.page.getByRole("dialog").getByRole("button", { name: "保存" }).click();
  await screen().getByText("陈默的正文").waitFor();
  await expect
    .poll(async () => (await savedContents()).at(-1))
    .toMatchObject({ title: "第四次周会", body: "陈默的正文" });
});

test("what is being written stays when the event is gone", async () => {
  await press("编辑");
  const title = screen().locator("#event-detail-title");
  await title.fill("还没写完");
  await dev({ rules: [{ method: "GET", path: "/v1/events/by-id/*", status: 404, body: {} }] });
  await client.page.evaluate(() => dispatchEvent(new Event("zavik-desktop-refresh")));
  await expect
    .poll(async () => (await requests({ path: "/v1/events/by-id/evt01" })).at(-1)?.status)
    .toBe(404);
  expect(await title.inputValue()).toBe("还没写完");
  await press("取消");
  await client.page.getByRole("alertdialog").getByRole("button", { name: "确认" }).click();
  await screen().getByText("事件不存在").waitFor();
  // It was only out of reach.
  await client.page.evaluate(() => dispatchEvent(new Event("focus")));
  await button("编辑").waitFor();
});

test("unsaved text asks before it is left, and a deleted event leads to the feed", async () => {
  const { page } = client;
  await press("编辑");
  await screen().locator("#event-detail-summary").fill("换个说法");
  await page.getByRole("link", { name: "知识库" }).click();
  const question = page.getByRole("alertdialog");
  await question.getByRole("button", { name: "取消" }).click();
  expect(await screen().locator("#event-detail-summary").inputValue()).toBe("换个说法");

  await press("更多操作");
  await page.getByRole("menuitem", { name: "删除此事件" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "确认删除" }).click();
  await screen().getByRole("heading", { name: "同事圈", level: 1 }).waitFor();
  expect(await screen().getByText("第二次周会").count()).toBe(0);
});

/** What a choice in the download menu hands to the user as a file. */
async function fileSavedAs(format: RegExp) {
  const file = await client.page.evaluateHandle(() => {
    const { click } = HTMLAnchorElement.prototype;
    return {
      saved: new Promise<{ name: string; text: string }>((resolve) => {
        HTMLAnchorElement.prototype.click = async function () {
          HTMLAnchorElement.prototype.click = click;
          resolve({ name: this.download, text: await (await fetch(this.href)).text() });
        };
      }),
    };
  });
  await press("下载");
  await client.page.getByRole("menuitem", { name: format }).click();
  return file.evaluate(({ saved }) => saved);
}

test("a text stays where it is read while it is opened for editing and closed again", async () => {
  await openFromFeed("通知延迟 12 分钟事故");
  // Both diagrams above it are drawn; the editor has their sources.
  await screen().getByRole("toolbar").nth(1).waitFor();
  const passage = screen().getByText("导入的通知合并成一条");
  await passage.evaluate((part) => part.scrollIntoView({ block: "center" }));
  const placeOf = async () => (await passage.boundingBox())?.y ?? 0;
  const place = await placeOf();
  await press("编辑");
  await screen().locator(".tiptap").waitFor();
  await expect.poll(placeOf).toBeCloseTo(place, 0);
  await press("取消");
  await screen().locator(".tiptap").waitFor({ state: "detached" });
  await expect.poll(placeOf).toBeCloseTo(place, 0);
});

test("the body is saved to a file as Markdown and as PDF", async () => {
  await openFromFeed(MILESTONE);
  const markdown = await fileSavedAs(/Markdown/);
  expect(markdown.name).toBe("第 100 位 Beta 用户.md");
  expect(markdown.text).toMatch(/^今天上午.*何欣。\n$/s);
  const pdf = await fileSavedAs(/PDF/);
  expect(pdf.name).toBe("第 100 位 Beta 用户.pdf");
  expect(pdf.text).toMatch(/^%PDF-.*%%EOF\s*$/s);
});

interface Given {
  /** Pictures by name, files by name with their text. */
  pictures?: string[];
  texts?: Record<string, string>;
  data?: Record<string, string>;
}

/** Pastes or drops at the end of the body. */
async function give(kind: "paste" | "drop", given: Given) {
  await body().locator(":scope > *").last().click();
  const toTheEnd = process.platform === "darwin" ? "Meta+ArrowDown" : "Control+End";
  await client.page.keyboard.press(toTheEnd);
  await body().evaluate(
    async (body, { kind, pictures = [], texts = {}, data = {} }) => {
      const transfer = new DataTransfer();
      const canvas = new OffscreenCanvas(8, 8);
      canvas.getContext("2d");
      const picture = await canvas.convertToBlob({ type: "image/png" });
      for (const name of pictures) {
        transfer.items.add(new File([picture], name, { type: "image/png" }));
      }
      for (const [name, text] of Object.entries(texts)) transfer.items.add(new File([text], name));
      for (const [type, text] of Object.entries(data)) transfer.setData(type, text);
      const init = { bubbles: true, cancelable: true };
      if (kind === "paste") {
        body.dispatchEvent(new ClipboardEvent("paste", { ...init, clipboardData: transfer }));
        return;
      }
      const last = body.lastElementChild ?? body;
      const { right, bottom } = last.getBoundingClientRect();
      const place = { clientX: right - 2, clientY: bottom - 2 };
      for (const type of ["dragenter", "dragover", "drop"]) {
        last.dispatchEvent(new DragEvent(type, { ...init, ...place, dataTransfer: transfer }));
      }
    },
    { kind, ...given },
  );
}

const body = () => screen().getByRole("textbox", { name: "在此输入正文…" });

/** The names of the files that the event keeps, in the order in which they came. */
async function keptFiles() {
  const sent = await requests({ method: "POST", path: "/api/events/evt14/*" });
  return sent.flatMap(({ body }) =>
    (body as { files: { fileName: string }[] }).files.map(({ fileName }) => fileName),
  );
}

test("pictures, files and texts are pasted, dropped and chosen into the body", async () => {
  await press("编辑");
  await body().waitFor();
  await give("paste", { data: { "text/plain": "## 下一步\n\n- [ ] 寄贺卡" } });
  const rich = "<p onclick='x()'><b>谢谢</b> <a href='https://example.com/'>大家</a></p>";
  await give("paste", { data: { "text/plain": "谢谢 大家", "text/html": rich } });
  await give("paste", { pictures: ["pasted.png"] });
  await expect.poll(() => body().locator("img").count()).toBe(1);
  const seven = Array.from({ length: 7 }, (_, index) => `dropped-${index}.png`);
  await give("drop", { pictures: seven });
  await expect.poll(() => body().locator("img").count()).toBe(6);
  await give("drop", { texts: { "说明.md": "# 你好" } });
  await body().getByText("说明.md").waitFor();

  // What is still on its way belongs to what is saved.
  await dev({ rules: [{ method: "POST", path: "/api/events/*", hold: "upload" }] });
  const buffer = Buffer.from(await client.page.screenshot());
  const chosen = { name: "chosen.png", mimeType: "image/png", buffer };
  await screen().locator("input[type=file]").first().setInputFiles(chosen);
  await expect.poll(() => button("保存").isDisabled()).toBe(true);
  await dev({ release: "upload" });
  await press("保存");
  await client.page.getByRole("dialog").getByRole("button", { name: "保存" }).click();
  await button("编辑").waitFor();

  const files = ["pasted.png", ...seven.slice(0, 5), "说明.md", "chosen.png"];
  expect(await keptFiles()).toEqual(files);
  const saved = (await savedContents("evt14")).at(-1)?.body ?? "";
  expect(saved).toContain("## 下一步\n\n- [ ] 寄贺卡");
  expect(saved).toContain("**谢谢** [大家](https://example.com/)");
  expect(saved).toMatch(/\[说明\.md\]\(\/api\/chat\/attachments\/\w+\/file\)/);
  expect(saved.match(/!\[.*?\]\(\/api\/chat\/attachments\/\w+\/file\)/g)).toHaveLength(7);

  // Nor is it left behind unasked, when nothing else has changed.
  await press("编辑");
  await body().waitFor();
  await dev({ rules: [{ method: "POST", path: "/api/events/*", hold: "upload" }] });
  await give("paste", { pictures: ["last.png"] });
  await client.page.getByRole("link", { name: "知识库" }).click();
  const question = client.page.getByRole("alertdialog");
  await question.getByRole("button", { name: "取消" }).click();
  await dev({ release: "upload" });
  await expect.poll(() => body().locator("img").count()).toBe(8);
  await press("取消");
  await question.getByRole("button", { name: "确认" }).click();
  await button("编辑").waitFor();
});

test("an event is bound to another one once", async () => {
  await press("关联");
  await client.page.keyboard.type("手册");
  await button("绑定为父").dblclick();
  const parents = screen().getByRole("list", { name: "父级" });
  await parents.getByRole("link", { name: "《桌面端发布手册》定稿" }).waitFor();
  expect(await requests({ method: "POST", path: "/v1/events/by-id/evt14/relations" })).toHaveLength(
    1,
  );
  await client.page.keyboard.type("手册");
  await button("已是父").waitFor();
  await expect.poll(() => button("绑定为子").isDisabled()).toBe(true);

  await client.page.keyboard.press("ControlOrMeta+A");
  await client.page.keyboard.type("看板");
  await dev({ rules: [{ method: "POST", path: "*/relations", drop: "after" }] });
  await button("绑定为子").click();
  await screen().getByRole("list", { name: "子级" }).getByRole("link", { name: /看板/ }).waitFor();
  expect(await requests({ method: "POST", path: "*/relations" })).toHaveLength(2);
});

/** Somebody else comments on the event evt07. */
async function commentElsewhere(body: string) {
  const now = new Date().toISOString();
  const set = { eventId: "evt07", body, createdAt: now, userId: "chenmo" };
  await dev({
    patch: [
      { record: "comment", id: `cmt${body}`, set },
      { record: "event", id: "evt07", set: { lastActivityAt: now } },
    ],
  });
}

test("links to what the client shows stay in it, and new comments come with the event", async () => {
  const { page } = client;
  const links = { "#/feed/kickoff": "/events/kickoff", "#/docs/handbook": "/docs/handbook" };
  const body = Object.entries(links).map(([words, href]) => `[${words}](${href})`);
  const set = { body: `${body.join(" ")}\n\n- [ ] 复盘` };
  await dev({ patch: { record: "event", id: "evt07", set } });
  const address = () => new URL(page.url()).hash;
  for (const there of Object.keys(links)) {
    await openFromFeed("通知延迟 12 分钟事故");
    await screen().getByRole("link", { name: there }).click();
    await expect.poll(address).toBe(there);
  }

  await openFromFeed("通知延迟 12 分钟事故");
  await commentElsewhere("刚写的");
  await screen().getByRole("checkbox", { name: "复盘" }).click();
  await screen().getByText("刚写的").waitFor();
});

test("a notice brings what is new to the event that is open, and takes no text away", async () => {
  const { page } = client;
  await press("编辑");
  const summary = screen().locator("#event-detail-summary");
  await summary.fill("还没写完");
  await commentElsewhere("又写的");
  const href = "/events/notification-delay";
  await dev({ notify: { type: "EVENT_NEW_COMMENT", href, summary: "陈默评论了事故" } });
  await screen().getByText("又写的").waitFor();

  await commentElsewhere("最后写的");
  await page.getByRole("button", { name: "通知" }).click();
  await page.getByRole("menuitem", { name: "陈默评论了事故" }).click();
  await screen().getByText("最后写的").waitFor();
  expect(await summary.inputValue()).toBe("还没写完");
  await press("取消");
  await page.getByRole("alertdialog").getByRole("button", { name: "确认" }).click();
  await button("编辑").waitFor();
});
