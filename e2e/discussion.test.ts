import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { dev, requests, startAgain } from "./client";
import { signedInClient } from "./signedInClient";

const namesake = { record: "agent", id: "steward", set: { name: "行研小探 Scout" } };
const client = signedInClient({ patch: namesake });

const card = (title: string) =>
  client.page
    .getByRole("main")
    .getByRole("listitem")
    .filter({ has: client.page.getByRole("button", { name: `打开事件：${title}` }) });
const comments = (title: string) => card(title).getByRole("article");
const field = (title: string) => card(title).getByRole("textbox").last();
const writtenIn = async (field: Locator) => (await field.innerText()).trim();
const written = (title: string) => writtenIn(field(title));
const button = (title: string, name: string) =>
  card(title).getByRole("button", { name, exact: true });
const openFeed = () => client.page.getByRole("link", { name: "同事圈" }).click();
/** As when the user comes back from another program. */
const returnToWindow = () =>
  client.page.evaluate(() => void window.dispatchEvent(new Event("focus")));
const toggle = (title: string) =>
  card(title)
    .getByRole("button", { name: /^评论( ·|$)/ })
    .click();
const posted = async (event: string) =>
  (await requests({ method: "POST", path: `/v1/events/by-id/${event}/comments` })).map(
    ({ body }) => body,
  );

async function act(comment: string, action: string) {
  const row = client.page.getByRole("article").filter({ hasText: comment }).last();
  await row.hover();
  await row.getByRole("button", { name: "评论操作" }).click();
  await client.page.getByRole("menuitem", { name: action }).click();
}

test("an agent is mentioned by keyboard, and its answer takes the place of the waiting line", async () => {
  const { keyboard } = client.page;
  const title = "补齐离线草稿提示文案";
  // Who could not be listed at first is when somebody asks.
  await dev({ rules: [{ path: "/api/organizations/qingyu/members", status: 503 }] });
  await openFeed();
  await toggle(title);
  await field(title).click();
  await keyboard.type("请@行研");
  await client.page.getByRole("option").nth(1).waitFor();
  // Another event moves up meanwhile.
  const lastActivityAt = new Date().toISOString();
  await dev({ patch: { record: "event", id: "evt12", set: { lastActivityAt } } });
  await returnToWindow();
  await client.page.getByRole("heading", { level: 2 }).first().getByText("crash report").waitFor();
  // The second one of two of the same name.
  await keyboard.press("ArrowDown");
  await keyboard.press("Enter");
  await keyboard.type("和@行研");
  await keyboard.press("Tab");
  // A pill goes whole, and comes back so.
  const names = field(title).getByText("行研小探");
  await keyboard.press("Backspace");
  await keyboard.press("ControlOrMeta+Backspace");
  await expect.poll(() => names.count()).toBe(1);
  await keyboard.press("ControlOrMeta+z");
  await expect.poll(() => names.count()).toBe(2);
  await keyboard.press("Backspace");
  await keyboard.type("@陈");
  await client.page.getByRole("option").waitFor();
  // The discussion stays open when Escape closes the list.
  await keyboard.press("Escape");
  await client.page.getByRole("listbox").waitFor({ state: "detached" });
  await keyboard.type("默看一下，抄送a@陈默");
  await keyboard.press("ControlOrMeta+a");
  await keyboard.press("Delete");
  await keyboard.press("ControlOrMeta+z");
  await keyboard.press("ArrowRight");
  // By itself the sign asks for no skill.
  await keyboard.type(" /");
  await client.page.getByRole("option").first().waitFor();
  await keyboard.press("Enter");
  const installed = { organizationId: "qingyu", skillSlug: "weekly-report", nodes: [] };
  await dev({ patch: { record: "skillPack", id: "packweeklyreport", set: installed } });
  await keyboard.type("/周");
  await client.page.getByRole("option").waitFor();
  await keyboard.press("Enter");
  await button(title, "发送").click();
  await comments(title).getByRole("status").waitFor();
  await expect.poll(() => written(title)).toBe("");
  await expect
    .poll(() => posted("evt06"))
    .toMatchObject([
      {
        body: "请 @[行研小探 Scout](agent:steward) 和 @[陈默](user:chenmo)看一下，抄送a@陈默 /\n/周报",
        mentionUserIds: ["chenmo"],
        mentionAgentIds: ["steward"],
      },
    ]);

  await comments(title).getByText("已查看").waitFor({ timeout: 20_000 });
  await expect.poll(() => comments(title).getByRole("status").count()).toBe(0);
  await expect.poll(() => comments(title).count()).toBe(2);
});

test("replies, changes and deletions", async () => {
  const title = "Windows 高分屏托盘图标模糊";
  await toggle(title);
  await comments(title).last().waitFor();
  await comments(title).last().getByRole("button", { name: "回复" }).click();
  await field(title).fill("第一行\n第二行");
  await button(title, "发送").click();
  await comments(title).filter({ hasText: "第二行" }).waitFor();
  expect(await posted("evt02")).toMatchObject([{ parentCommentId: "cmt023" }]);
  await expect.poll(() => button(title, "评论 · 4 条评论").count()).toBe(1);

  // On another computer it was changed, too.
  const id = (await comments(title).filter({ hasText: "第二行" }).getAttribute("id"))?.slice(8);
  await dev({ patch: { record: "comment", id, set: { body: "另一台改的\n第二行" } } });
  await act("第二行", "编辑");
  await client.page.keyboard.type("，改过");
  // The service does what it is told, but its answers are lost.
  const list = "/v1/events/by-id/evt02/comments";
  const lost = { path: `${list}/*`, hold: "change", drop: "after" };
  const methods = ["PATCH", "DELETE"];
  await dev({ rules: methods.map((method) => ({ ...lost, method })) });
  await button(title, "保存").click();
  await expect.poll(() => requests({ method: "PATCH", path: lost.path })).toHaveLength(1);
  await dev({ rules: [{ method: "GET", path: list, hold: "comments" }] });
  await dev({ release: "change" });
  // Also before the comments are loaded anew.
  const changed = comments(title).filter({ hasText: /另一台改的\s*第二行，改过/ });
  await changed.getByRole("button", { name: "评论操作" }).waitFor({ state: "attached" });
  await dev({ release: "comments" });
  await changed.getByText("已编辑").waitFor();
  await act("第二行，改过", "删除");
  await client.page.getByRole("button", { name: "确认" }).click();
  await comments(title).filter({ hasText: "第二行" }).waitFor({ state: "detached" });
  expect(await card(title).getByRole("alert").count()).toBe(0);

  // A comment that somebody else makes meanwhile joins those that are being read.
  const now = new Date().toISOString();
  await dev({
    patch: [
      { record: "comment", id: "cmt091", set: { eventId: "evt02", createdAt: now } },
      { record: "event", id: "evt02", set: { lastActivityAt: now } },
    ],
  });
  expect(await comments(title).count()).toBe(3);
  await returnToWindow();
  await expect.poll(() => comments(title).count()).toBe(4);
});

test("a comment that is on its way is found so on the next screen", async () => {
  const { page } = client;
  const title = "Windows 高分屏托盘图标模糊";
  const path = "/v1/events/by-id/evt02/comments";
  await dev({ rules: [{ method: "POST", path, hold: "comment" }] });
  await field(title).fill("收到");
  await button(title, "发送").click();
  await button(title, `打开事件：${title}`).click();
  await page.getByRole("heading", { level: 1, name: title }).waitFor();
  const ownField = page.getByRole("main").getByRole("textbox").last();
  await page.getByRole("button", { name: "…", exact: true }).waitFor();
  await ownField.pressSequentially("另外");
  await dev({ release: "comment" });
  await page.getByRole("article").filter({ hasText: "收到" }).waitFor();
  await expect.poll(() => writtenIn(ownField)).toBe("另外");

  // An equal comment that has stood there before does not pass for the one that was lost.
  await openFeed();
  await dev({
    rules: [
      { method: "GET", path, hold: "comments" },
      { method: "POST", path, drop: "before" },
    ],
  });
  await toggle(title);
  await field(title).fill("收到");
  await button(title, "发送").click();
  await card(title).getByText("正在确认是否已发出").waitFor();
  await dev({ release: "comments" });
  await card(title).getByRole("alert").getByText("发送失败").waitFor();
  expect(await written(title)).toBe("收到");
});

test("what was written waits for its writer", async () => {
  const title = "申请：Beta 用户激励预算 8 万元";
  const { page } = client;
  await toggle(title);
  await field(title).fill("预算够吗？");
  const refusal = { method: "POST", status: 403, hold: "refusal" };
  await dev({ rules: [{ ...refusal, path: "/v1/events/by-id/evt04/comments" }] });
  await button(title, "发送").click();
  await page.keyboard.type("急。");
  await dev({ release: "refusal" });
  await card(title).getByRole("alert").getByText("发送失败").waitFor();
  await expect.poll(() => written(title)).toBe("预算够吗？\n急。");
  await field(title).fill("预算够吗？");

  await page.getByRole("link", { name: "知识库" }).click();
  await openFeed();
  await toggle(title);
  await expect.poll(() => written(title)).toBe("预算够吗？");

  // The answer is lost on its way, but the comment has arrived.
  await dev({
    rules: [{ method: "POST", path: "/v1/events/by-id/evt04/comments", drop: "after" }],
  });
  await button(title, "发送").click();
  const arrived = comments(title).filter({ hasText: "预算够吗？" });
  await arrived.waitFor();
  await expect.poll(() => written(title)).toBe("");

  // Nor can anybody see that at once. What is written meanwhile is another comment.
  const path = "/v1/events/by-id/evt04/comments";
  const lost = { method: "POST", path, drop: "after" };
  await dev({ rules: [lost, { method: "GET", path, status: 503, times: 99 }] });
  await field(title).fill("谁来批？");
  await button(title, "发送").click();
  await card(title).getByText("正在确认是否已发出").waitFor();
  await field(title).fill("急");
  await dev({ rules: [] });
  await comments(title).filter({ hasText: "谁来批？" }).waitFor();
  await card(title).getByText("正在确认是否已发出").waitFor({ state: "detached" });
  expect(await written(title)).toBe("急");
  await field(title).fill("");

  // Somebody else deletes what is being changed.
  const id = (await arrived.getAttribute("id"))?.replace("comment-", "");
  // The comments that load with the editor would show it before the change is saved.
  await dev({ rules: [{ method: "GET", path, hold: "comments" }] });
  await act("预算够吗？", "编辑");
  await page.keyboard.type("明天要定");
  await dev({ patch: { record: "comment", id, remove: true } });
  await button(title, "保存").click();
  await expect.poll(() => written(title)).toBe("预算够吗？明天要定");
  await dev({ release: "comments" });

  await page.getByRole("button", { name: "加载更多", exact: true }).click();
  const closed = "第三方地图 API 配额耗尽";
  await toggle(closed);
  await card(closed).getByText("评论已关闭 · 事故已复盘，讨论关闭").waitFor();
  expect(await card(closed).getByRole("textbox").count()).toBe(0);
});

test("a restart loses no comment that is on its way, and brings none back that has arrived", async () => {
  const title = "补齐离线草稿提示文案";
  const held = { method: "POST", path: "/v1/events/by-id/evt06/comments", hold: "comment" };
  const sendAndRestart = async (words: string) => {
    await dev({ rules: [held] });
    await field(title).fill(words);
    await button(title, "发送").click();
    const body = words.replace("@陈默", "@[陈默](user:chenmo)");
    await expect.poll(() => posted("evt06")).toContainEqual(expect.objectContaining({ body }));
    await client.page.reload();
  };
  await openFeed();
  await toggle(title);
  await sendAndRestart("还没到");
  await toggle(title);
  await expect.poll(() => written(title)).toBe("还没到");
  await sendAndRestart("@陈默 已经到了");
  await dev({ release: "comment" });
  await toggle(title);
  await comments(title).filter({ hasText: "已经到了" }).waitFor();
  await expect.poll(() => written(title)).toBe("");
  // Said once more, it is another comment.
  await sendAndRestart("@陈默 已经到了");
  await toggle(title);
  await expect.poll(() => written(title)).toContain("已经到了");
  // Nothing is left to arrive among the data of other tests.
  await dev({ release: "comment" });
});

/** A photograph of 4000 × 3000 pixels in a file of 3 MiB. */
async function photograph() {
  const base64 = await client.page.evaluate(async () => {
    const canvas = new OffscreenCanvas(4000, 3000);
    const context = canvas.getContext("2d") as OffscreenCanvasRenderingContext2D;
    for (let stroke = 0; stroke < 20_000; stroke++) {
      context.fillStyle = `hsl(${stroke % 360} 60% ${stroke % 97}%)`;
      context.fillRect((stroke * 7919) % 4000, (stroke * 104_729) % 3000, 60, 40);
    }
    const blob = await canvas.convertToBlob({ type: "image/jpeg", quality: 0.7 });
    const reader = new FileReader();
    reader.readAsDataURL(blob);
    await new Promise((resolve) => reader.addEventListener("load", resolve));
    return String(reader.result).split(",")[1] ?? "";
  });
  const picture = Buffer.from(base64, "base64");
  // What follows the end of a JPEG is ignored.
  const bytes = Buffer.concat([picture, Buffer.alloc(3 * 1024 * 1024 - picture.length)]);
  const file = join(client.userDataDir, "海边 [1].final.jpg");
  writeFileSync(file, bytes);
  return file;
}

test("pictures arrive at a size that is easy to load, and four are the limit", async () => {
  const title = "通知延迟 12 分钟事故";
  await openFeed();
  await toggle(title);
  const files = card(title).locator("input[type=file]");
  const photo = await photograph();
  await dev({ rules: [{ path: "/api/events/evt07/comment-images", hold: "upload" }] });
  await files.setInputFiles(photo);
  await field(title).pressSequentially("看这张");
  await dev({ release: "upload" });
  await button(title, "移除图片").waitFor();
  const small = ["a", "b", "c", "d"].map((name) => join(client.userDataDir, `${name}.png`));
  for (const file of small) writeFileSync(file, "picture");
  await files.setInputFiles(small);
  await expect.poll(() => button(title, "移除图片").count()).toBe(4);
  await files.setInputFiles(small[0] ?? []);
  await card(title).getByText("一条评论最多插入 4 张图片").waitFor();
  for (let picture = 3; picture > 0; picture--) await button(title, "移除图片").last().click();
  await button(title, "发送").click();
  await comments(title).filter({ hasText: "看这张" }).waitFor();

  const uploads = await requests({ path: "/api/events/evt07/comment-images" });
  const [sent] = uploads.map(
    ({ body }) => (body as { files: { type: string; size: number }[] }).files,
  );
  expect(sent).toMatchObject([{ type: "image/webp" }]);
  expect(sent?.[0]?.size).toBeLessThanOrEqual(1024 * 1024);

  await client.close();
  await startAgain(client);
  await openFeed();
  await toggle(title);
  const shown = comments(title)
    .filter({ hasText: "看这张" })
    .getByRole("img", { name: "海边 1 .final" });
  await expect
    .poll(() =>
      shown.evaluate((image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight]),
    )
    .toEqual([1920, 1440]);
});
