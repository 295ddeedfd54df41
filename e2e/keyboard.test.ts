import { beforeAll, expect, test } from "vitest";
import { listen, requests } from "./client";
import { signedInClient } from "./signedInClient";

const endless = "A name that somebody has pasted from a document without reading it first ".repeat(
  3,
);

const client = signedInClient({
  patch: [
    { record: "user", id: "linyue", set: { displayName: endless } },
    { record: "organization", id: "qingyu", set: { name: endless } },
    { record: "chatSession", id: "ses01", set: { title: endless } },
    { record: "chatSession", id: "ses02", set: { title: endless.replaceAll(" ", "") } },
  ],
});

beforeAll(async () => {
  await client.page.setViewportSize({ width: 720, height: 480 });
  await client.page.getByRole("link", { name: "Release notes 0.9" }).waitFor();
  await client.page.getByRole("button", { name: "介绍一下你能做什么" }).waitFor();
});

/** What is seen of the focus on the element that has it, or on the row that the element fills. */
function describeFocus() {
  const element = document.activeElement as HTMLElement;
  const { left, top, right, bottom } = element.getBoundingClientRect();
  const hasRing = ({ outlineStyle, outlineWidth }: CSSStyleDeclaration) =>
    outlineStyle !== "none" && Number.parseFloat(outlineWidth) > 0;
  return {
    name: element.getAttribute("aria-label") || element.title || element.textContent,
    inside: left >= 0 && top >= 0 && right <= innerWidth && bottom <= innerHeight,
    ring: [element, element.parentElement as HTMLElement].some((one) =>
      hasRing(getComputedStyle(one)),
    ),
  };
}

async function press(...keys: string[]) {
  for (const key of keys) await client.page.keyboard.press(key);
  return client.page.evaluate(describeFocus);
}

const focused = async () => (await client.page.evaluate(describeFocus)).name;

test("in the smallest window every control of the frame is reached, whole and marked", async () => {
  const start = "收起侧栏";
  await client.page.getByRole("button", { name: start }).focus();
  const stops = [await press("Tab")];
  while (stops.at(-1)?.name !== start) stops.push(await press("Tab"));
  expect(stops.filter(({ inside, ring }) => !inside || !ring)).toEqual([]);
  const names = stops.map(({ name }) => name);
  expect(names).toEqual(
    expect.arrayContaining(["Release notes 0.9", "设置", "通知 6", "向右分屏"]),
  );
});

test("whoever opens a screen by keys hears its title once, reads on at its beginning and finds back", async () => {
  const { page } = client;
  const said = await listen(client);
  const titles = ["知识库", "新人手册"];
  const titlesSaid = async () =>
    (await said()).flatMap((text) => text.split("\n")).filter((line) => titles.includes(line));
  await page.getByRole("link", { name: "知识库" }).first().focus();
  await press("Enter");
  await expect.poll(titlesSaid).toEqual(["知识库"]);
  expect(await press("Tab")).toMatchObject({ name: "搜索文档标题或摘要" });
  await page.keyboard.type("手册");
  await page.getByRole("main").getByRole("link", { name: "新人手册" }).first().focus();
  await press("Enter");
  await expect.poll(titlesSaid).toEqual(titles);
  expect(await press("Tab")).toMatchObject({ name: "编辑" });
  await page.goBack();
  await expect.poll(focused).toMatch(/^新人手册/);
});

test("the focus follows the button that collapses the sidebar", async () => {
  await client.page.getByRole("button", { name: "收起侧栏" }).focus();
  await press("Enter");
  await expect.poll(focused).toBe("展开侧栏");
  await press("Enter");
  await expect.poll(focused).toBe("收起侧栏");
});

test("a held Enter opens the inbox, and none of its notices", async () => {
  const { page } = client;
  const bell = page.getByRole("button", { name: "通知 6" });
  await bell.focus();
  await page.keyboard.down("Enter");
  const notice = page.getByRole("menuitem").first();
  await expect.poll(() => notice.evaluate((item) => item === document.activeElement)).toBe(true);
  await page.keyboard.down("Enter");
  await page.keyboard.up("Enter");
  expect(await notice.isVisible()).toBe(true);
  expect(await requests({ method: "PATCH", path: "/v1/notifications*" })).toEqual([]);
  await press("Escape");
  await notice.waitFor({ state: "detached" });
});

test("whoever has decided on a card by keys hears what it has become and writes on", async () => {
  const { page } = client;
  await page.getByRole("link", { name: "待确认的事项" }).click();
  await page.getByRole("button", { name: "拒绝" }).last().focus();
  const said = await listen(client);
  await press("Enter");
  await expect.poll(said).toContain("外发消息已拒绝");
  await expect.poll(focused).toBe("");
  await page.keyboard.type("下一件");
  expect(await page.getByPlaceholder("描述你想完成的任务").inputValue()).toBe("下一件");
});

test("what a dialog is followed by has the focus, not the button that has opened it", async () => {
  const { page } = client;
  const answer = page.locator("[data-role=assistant]").last();
  await answer.hover();
  await answer.getByRole("button", { name: /^向平台说明/ }).click();
  // `getByRole` does not find what another dialog lies over.
  const report = page.locator("[role=dialog]");
  await report.getByRole("button", { name: "提交" }).click();
  const thanks = page.getByRole("alertdialog");
  await thanks.waitFor();
  await report.waitFor({ state: "detached" });
  await press("Enter");
  await thanks.waitFor({ state: "detached" });
  expect(await report.count()).toBe(0);
});

test("whoever presses into a field writes there, although the account's menu was open", async () => {
  const { page } = client;
  await page.getByRole("button", { name: /^A name/ }).click();
  await page.getByRole("menuitem", { name: "彻底退出" }).waitFor();
  const field = page.getByPlaceholder("描述你想完成的任务");
  await field.click();
  await page.getByRole("menu").waitFor({ state: "detached" });
  await page.keyboard.type("，然后");
  expect(await field.inputValue()).toBe("下一件，然后");
});

test("a chat is renamed and the language chosen by keys alone", async () => {
  const { page } = client;
  await page.getByRole("link", { name: "Release notes 0.9" }).focus();
  await press("ArrowRight", "Enter");
  await page.keyboard.type("Release notes");
  await press("Enter");
  await expect.poll(focused).toBe("Release notes");

  await page.getByRole("button", { name: /^A name/ }).focus();
  await press("Enter");
  await page.getByRole("menuitem", { name: "彻底退出" }).waitFor();
  await press("ArrowUp", "ArrowUp", "ArrowUp", "ArrowUp");
  await expect.poll(focused).toBe("界面语言 中文");
  await press("ArrowRight");
  await expect.poll(focused).toBe("中文");
  await press("ArrowDown", "Enter");
  await page.getByRole("menuitem", { name: "Sign out" }).waitFor();
});
