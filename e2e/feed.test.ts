import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { dev, requests } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient();

const feed = () => client.page.getByRole("main");
const card = (title: string) =>
  feed()
    .getByRole("listitem")
    .filter({ has: client.page.getByRole("button", { name: `打开事件：${title}` }) });
const titles = () => feed().getByRole("heading", { level: 2 }).allTextContents();
const isUnread = (title: string) => card(title).getByRole("status", { name: "未读" }).count();
const openFeed = () => client.page.getByRole("link", { name: "同事圈" }).click();
/** As when the user comes back from another program. */
const returnToWindow = () =>
  client.page.evaluate(() => void window.dispatchEvent(new Event("focus")));
const pagesAsked = async () => (await requests({ path: "/v1/events/feed-page" })).length;

test("the feed goes on page by page, and a reload keeps what is below the first", async () => {
  const { page } = client;
  await openFeed();
  await card("桌面端周会").waitFor();
  await expect.poll(titles).toHaveLength(20);
  // The pictures further down wait until somebody comes near them.
  await expect.poll(() => page.evaluate(() => document.getAnimations().length)).toBe(0);

  const more = page.getByRole("button", { name: "加载更多", exact: true });
  await dev({ rules: [{ path: "/v1/events/feed-page", status: 400 }] });
  await more.click();
  await page.getByRole("alert").waitFor();
  await expect.poll(titles).toHaveLength(20);
  // Meanwhile an event of the first page has moved up.
  await dev({
    patch: { record: "event", id: "evt12", set: { lastActivityAt: new Date().toISOString() } },
  });
  await more.click();
  await page.getByText("已到时间线末尾").waitFor();
  const all = await titles();
  expect([all.length, new Set(all).size]).toEqual([40, 40]);

  const read = card("补齐离线草稿提示文案");
  // Of the one before, which moves up as well, no more than the end is to be seen.
  await read.evaluate((part) => {
    part.scrollIntoView();
    part.closest("main")?.scrollBy(0, -60);
  });
  const place = await read.boundingBox();
  await dev({
    patch: { record: "event", id: "evt05", set: { lastActivityAt: new Date().toISOString() } },
  });
  await returnToWindow();
  await expect.poll(async () => (await titles())[0]).toBe("客户电话：海港物流希望离线可用");
  await expect.poll(async () => (await read.boundingBox())?.y).toBeCloseTo(place?.y ?? 0, 0);
  await expect.poll(async () => (await titles()).toSorted()).toEqual(all.toSorted());

  const refresh = () => page.getByRole("button", { name: "刷新" }).click();
  for (const reload of [returnToWindow, refresh]) {
    await dev({ rules: [{ path: "/v1/events/feed-page", status: 400 }] });
    await reload();
    await page.getByRole("alert").waitFor();
    await returnToWindow();
    await page.getByRole("alert").waitFor({ state: "detached" });
    await expect.poll(titles).toHaveLength(40);
  }
  // Somebody deletes one of the second page.
  await dev({ patch: { record: "event", id: "evt36", remove: true } });
  await returnToWindow();
  await expect.poll(titles).toHaveLength(39);
});

test("an opened event stays read until something happens there", async () => {
  const { page } = client;
  const title = "Windows 高分屏托盘图标模糊";
  await page.getByRole("button", { name: "仅看未读" }).click();
  await expect.poll(async () => (await titles()).length).toBeLessThan(10);
  await expect.poll(() => isUnread(title)).toBe(1);

  // The service is slow to take note.
  await dev({ rules: [{ path: "/v1/events/by-id/evt02/read", status: 503, times: 9 }] });
  const steps = () => page.evaluate(() => history.length);
  const before = await steps();
  await card(title).getByRole("button", { name: "打开事件" }).dblclick();
  await page.getByRole("heading", { name: title, level: 1 }).waitFor();
  expect(await steps()).toBe(before + 1);
  await openFeed();
  await card(title).waitFor();
  expect(await isUnread(title)).toBe(0);

  const asked = await pagesAsked();
  await dev({
    patch: { record: "event", id: "evt02", set: { lastActivityAt: new Date().toISOString() } },
  });
  await returnToWindow();
  await expect.poll(() => isUnread(title)).toBe(1);
  expect(await pagesAsked()).toBe(asked + 1);
});

test("after a busy night every event is still there, and so is whoever writes", async () => {
  const { page } = client;
  await page.getByRole("button", { name: "加载更多", exact: true }).click();
  await page.getByText("已到时间线末尾").waitFor();
  const before = await titles();
  const written = card("桌面端周会");
  const field = written.getByRole("textbox");
  await written.getByRole("button", { name: /^评论/ }).click();
  await field.click();
  await page.keyboard.type("写到一");
  const place = await field.boundingBox();

  // More have moved up than the first page holds, also from far below.
  const moved = [...Array(17).keys(), 28, 29, 30, 31].map((place) => place + 2);
  const now = Date.now();
  await dev({
    patch: moved.map((number, index) => ({
      record: "event",
      id: `evt${String(number).padStart(2, "0")}`,
      set: { lastActivityAt: new Date(now - 1000 * index).toISOString() },
    })),
  });
  await returnToWindow();
  const placeOf = async () => (await titles()).findIndex((title) => title.startsWith("桌面端周会"));
  await expect.poll(placeOf).toBe(moved.length);
  await expect.poll(async () => (await titles()).toSorted()).toEqual(before.toSorted());
  await expect.poll(async () => (await field.boundingBox())?.y).toBeCloseTo(place?.y ?? 0, 0);
  await page.keyboard.type("半");
  await expect.poll(() => field.innerText()).toBe("写到一半");
  await field.fill("");

  // An open discussion keeps its card, even when somebody has deleted the event.
  await dev({ patch: { record: "event", id: "evt01", remove: true } });
  await page.getByRole("button", { name: "刷新" }).click();
  await expect.poll(async () => (await titles()).length).toBe(21);
  expect(await written.count()).toBe(1);
  await written.getByRole("button", { name: "收起" }).click();
  await page.getByRole("button", { name: "刷新" }).click();
  await written.waitFor({ state: "detached" });
});

/** Has a press wait in vain for its answer. The minute after which the client gives up is short. */
async function pressInVain(button: Locator, path: string, untilOver: () => Promise<unknown>) {
  await dev({ rules: [{ method: "POST", path, hold: "for good" }] });
  await client.app.evaluate(() => {
    const inTime = globalThis.setTimeout;
    const sooner = (run: () => void, ms = 0, ...rest: unknown[]) =>
      inTime(run, Math.round(ms / 1000) === 60 ? 2000 : ms, ...rest);
    Object.assign(globalThis, { inTime, setTimeout: sooner });
  });
  await button.click();
  await untilOver();
  await client.app.evaluate(() => {
    const { inTime } = globalThis as unknown as { inTime: typeof setTimeout };
    Object.assign(globalThis, { setTimeout: inTime });
  });
}

test("a connection that has fallen silent locks neither the feed nor a discussion", async () => {
  const { page } = client;
  const event = card("客户电话：海港物流希望离线可用");
  await event.getByRole("button", { name: /^评论/ }).click();
  const field = event.getByRole("textbox");
  await field.fill("马上回电");
  const send = event.getByRole("button", { name: "发送" });
  const complaint = event.getByRole("alert");
  await pressInVain(send, "/v1/events/by-id/evt05/comments", () => complaint.waitFor());
  await expect.poll(() => field.innerText()).toBe("马上回电");
  await send.click();
  await event.getByRole("article").filter({ hasText: "马上回电" }).waitFor();

  // A complaint, whose button has the same name, may go at once: the feed also asks by itself again.
  const refresh = page.getByRole("button", { name: "刷新" }).first();
  await pressInVain(refresh, "/v1/events/feed-page", () => refresh.click());
  await page.getByRole("alert").waitFor({ state: "detached" });
  await event.waitFor();
});

test("the way back from an event leads to where the feed was left, a link to its top", async () => {
  const { page } = client;
  await page.getByRole("link", { name: "知识库" }).click();
  await openFeed();
  await expect.poll(titles).toHaveLength(20);
  // Nobody finds it open again, and all below it moves up.
  await feed().getByRole("button", { name: /^评论/ }).first().click();
  await feed().getByRole("textbox").waitFor();
  await page.getByRole("button", { name: "加载更多", exact: true }).click();
  await page.getByText("已到时间线末尾").waitFor();
  const last = feed().getByRole("button", { name: "打开事件" }).last();
  await last.scrollIntoViewIfNeeded();
  const place = await last.boundingBox();
  await last.press("Enter");
  await page.getByRole("button", { name: "编辑", exact: true }).waitFor();
  const news = { id: "evt10", set: { lastActivityAt: new Date().toISOString() } };
  await dev({
    patch: { record: "event", ...news },
    rules: [{ path: "/v1/events/feed-page", hold: "news" }],
  });
  await page.goBack();
  const placeNow = async () => (await last.boundingBox())?.y;
  await expect.poll(placeNow).toBeCloseTo(place?.y ?? 0, 0);
  await dev({ release: "news" });
  await expect.poll(async () => (await titles())[0]).toMatch(/^Renew/);
  expect(await placeNow()).toBeCloseTo(place?.y ?? 0, 0);
  // The next key goes on from there.
  expect(await last.evaluate((button) => button === document.activeElement)).toBe(true);
});
