import { expect, test } from "vitest";
import { dev, requests } from "./client";
import { signedInClient } from "./signedInClient";

const TITLE = "桌面端周会：Beta 范围与分工";
const client = signedInClient();

const screen = () => client.page.getByRole("main");
const press = (name: string) => screen().getByRole("button", { name, exact: true }).click();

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
  const [saved] = await savedContents();
  expect(saved).toMatchObject({ kind: "SILENT" });
  expect(saved?.editSummary).toMatch(/^更新核对项：周航/);
  expect(saved?.body).toContain("- [x] 周航：修复 Windows 托盘图标\n- [ ] Tomás");

  await dev({ rules: [{ method: "PATCH", path: "/api/events/*", status: 403, body: {} }] });
  const next = screen().getByRole("checkbox", { name: /Tomás/ });
  await next.click();
  await client.page.getByText("无法更新核对项，请稍后重试").waitFor();
  await expect.poll(() => next.isChecked()).toBe(false);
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
  expect(await dialog.getByRole("button", { name: "保存" }).isDisabled()).toBe(true);
  await dialog.getByRole("textbox").fill(" 第二轮开始 ");
  const refusal = { status: 409, body: { error: "正在归档" } };
  await dev({ rules: [{ method: "PATCH", path: "/api/events/*", ...refusal }] });
  await dialog.getByRole("textbox").press("Enter");
  await dialog.getByText("正在归档").waitFor();
  await dialog.getByRole("textbox").press("Enter");
  await screen().getByRole("heading", { name: "第二次周会", level: 1 }).waitFor();
  await screen().getByText("第二轮开始").waitFor();
  const last = (await savedContents()).at(-1);
  expect(last).toMatchObject({ kind: "PROGRESS", editSummary: "第二轮开始" });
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

test("the body is saved to a file as Markdown and as PDF", async () => {
  await openFromFeed("第 100 位 Beta 用户");
  const markdown = await fileSavedAs(/Markdown/);
  expect(markdown.name).toBe("第 100 位 Beta 用户.md");
  expect(markdown.text).toMatch(/^今天上午.*何欣。\n$/s);
  const pdf = await fileSavedAs(/PDF/);
  expect(pdf.name).toBe("第 100 位 Beta 用户.pdf");
  expect(pdf.text).toMatch(/^%PDF-.*%%EOF\s*$/s);
});
