import { beforeAll, expect, test } from "vitest";
import { ask, dev } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient({ pace: 0 });

beforeAll(async () => {
  await client.page.getByRole("link", { name: "长对话：需求访谈" }).click();
});

const conversation = () => client.page.getByRole("region", { name: "对话", exact: true });
const toEnd = () => client.page.getByRole("button", { name: "回到底部" });

const place = () =>
  conversation().evaluate((list) => ({
    top: list.scrollTop,
    fromEnd: list.scrollHeight - list.clientHeight - list.scrollTop,
  }));

/** How far below the top of the list the latest question stands. */
const questionTop = () =>
  conversation().evaluate((list) => {
    const [question] = [...list.querySelectorAll("[data-role=user]")].slice(-1);
    const top = question?.getBoundingClientRect().top ?? Number.NaN;
    return Math.round(top - list.getBoundingClientRect().top);
  });

/** A paragraph of the long answer. */
const paragraph = (number: number) =>
  conversation()
    .locator("li")
    .nth(number - 1);

test("a question rises to the top and stays there while its answer grows", async () => {
  await expect.poll(async () => (await place()).top).toBeGreaterThan(1000);
  await expect.poll(async () => (await place()).fromEnd).toBeLessThan(2);
  await dev({ holdAnswers: 2000 });
  await ask(client, "long");
  await toEnd().waitFor();
  await expect.poll(questionTop).toBe(16);
  await dev({ holdAnswers: 6000 });
  await paragraph(40).waitFor();
  expect(await questionTop()).toBe(16);
});

test("the way to the end does not take up following again", async () => {
  await toEnd().click();
  await toEnd().waitFor({ state: "hidden" });
  await dev({ holdAnswers: 12_000 });
  await toEnd().waitFor();
  await client.page.getByRole("button", { name: "停止生成" }).click();
});

test("the answer to a question that fills the view begins in it", async () => {
  const answer = conversation().locator("[data-role=assistant]");
  const answers = await answer.count();
  await ask(client, `wait ${"又一行日志。\n".repeat(80)}`);
  await expect.poll(() => answer.count()).toBe(answers + 1);
  const top = () => answer.last().evaluate((element) => element.getBoundingClientRect().top);
  const view = await conversation().evaluate((list) => list.getBoundingClientRect());
  await expect.poll(top).toBeLessThan(view.top + view.height / 2);
  expect(await top()).toBeGreaterThan(view.top);
  await client.page.getByRole("button", { name: "停止生成" }).click();
});

/** Reads a growing answer to its end, and tells by how much the text under the eyes has leapt. */
async function readAlong(list: Element) {
  const { left, top, width, height } = list.getBoundingClientRect();
  const answer = [...list.querySelectorAll("[data-role=assistant]")].at(-1);
  let leap = 0;
  let line: Element | null = null;
  let lineTop = 0;
  // A new observer hears of the next frame when all others have moved what they move.
  const isLaidOut = () =>
    new Promise<void>((resolve) => {
      const sizes = new ResizeObserver(() => {
        sizes.disconnect();
        resolve();
      });
      sizes.observe(list);
    });
  while ((answer?.querySelectorAll("p, li").length ?? 0) < 60) {
    await isLaidOut();
    if (line) leap = Math.max(leap, Math.abs(line.getBoundingClientRect().top - lineTop));
    list.scrollTop = Math.max(list.scrollTop, list.scrollHeight - list.clientHeight - 200);
    const point = document.elementFromPoint(left + width / 2, top + height / 2);
    // Between two lines lies only what holds them, and that changes.
    const read = point?.closest("p, li");
    line = read && answer?.contains(read) ? read : null;
    lineTop = line?.getBoundingClientRect().top ?? 0;
  }
  return leap;
}

test("whoever reads along keeps the line, however long the answer grows", async () => {
  await client.page.getByRole("button", { name: "新对话" }).first().click();
  await dev({ pace: 3, holdAnswers: 200 });
  await ask(client, "long");
  await conversation().locator("[data-role=assistant] p").first().waitFor();
  await conversation().hover();
  await client.page.mouse.wheel(0, -1);
  await dev({ holdAnswers: 20_000 });
  expect(await conversation().evaluate(readAlong)).toBeLessThan(2);
  await client.page.getByRole("button", { name: "停止生成" }).click();
});

test("one turn of the wheel upwards ends the following", async () => {
  const { page } = client;
  await page.getByRole("link", { name: "整理 Beta 反馈" }).click();
  await page.getByRole("link", { name: "长对话：需求访谈" }).click();
  await expect.poll(async () => (await place()).top).toBeGreaterThan(1000);
  await conversation().hover();
  await page.mouse.wheel(0, -200);
  await expect.poll(async () => (await place()).fromEnd).toBeGreaterThan(100);
  const { top } = await place();
  // More than the view holds: somebody goes on with the chat elsewhere.
  const text = "又说了很多。\n\n".repeat(50);
  const set = { sessionId: "ses10", role: "assistant", parts: [{ type: "text", text }] };
  const createdAt = new Date().toISOString();
  await dev({ patch: { record: "message", id: "later", set: { ...set, createdAt } } });
  const below = async () => (await place()).fromEnd;
  await expect.poll(below).toBeGreaterThan(1000);
  expect((await place()).top).toBe(top);
});

test("the page keys turn the pages from where the next question is written, and from the sidebar", async () => {
  const { page } = client;
  const earlier = await place();
  await page.getByPlaceholder("描述你想完成的任务").press("PageUp");
  await expect.poll(async () => (await place()).top).toBeLessThan(earlier.top - 100);
  await page.getByRole("link", { name: "同事圈" }).click();
  await page.getByRole("main").getByText("桌面端周会").first().waitFor();
  await page.keyboard.press("PageDown");
  await expect
    .poll(() => page.getByRole("main").evaluate((main) => main.scrollTop))
    .toBeGreaterThan(100);
  await page.goBack();
});

test("a chat opens at the question that is being answered, without passing all others", async () => {
  const { page } = client;
  await ask(client, "wait");
  await conversation().getByText("我先停在这里，等你继续。").waitFor();
  await page.getByRole("link", { name: "整理 Beta 反馈" }).click();
  await conversation().getByRole("button", { name: "3 个工具调用" }).waitFor();
  await ask(client, "wait");
  await conversation().getByText("我先停在这里，等你继续。").waitFor();
  const steps = await page.evaluateHandle(() => {
    const told: number[] = [];
    const note = ({ target }: Event) => told.push((target as Element).scrollTop);
    document.addEventListener("scroll", note, { capture: true });
    return told;
  });
  await page.getByRole("link", { name: "长对话：需求访谈" }).click();
  await expect.poll(questionTop).toBe(16);
  // A way through all of them takes a step a frame; a busy machine lays the last ones out in several.
  expect((await steps.jsonValue()).length).toBeLessThan(20);
  await page.getByRole("button", { name: "停止生成" }).click();
  // One with few messages, which are longer than the browser expects.
  await page.getByRole("link", { name: "整理 Beta 反馈" }).click();
  const questions = conversation().locator("[data-role=user]");
  const isDrawn = (row: Element) => row.checkVisibility({ contentVisibilityAuto: true });
  await expect.poll(() => questions.last().evaluate(isDrawn)).toBe(true);
  await expect.poll(questionTop).toBe(16);
  await page.getByRole("button", { name: "停止生成" }).click();
});

test("a question that is refused leaves no room behind", async () => {
  const { page } = client;
  await page.getByRole("link", { name: "迁移步骤拆解" }).click();
  await conversation().getByRole("article").first().waitFor();
  await ask(client, "fail 503");
  await page.getByRole("alert").waitFor();
  const room = page.locator("[data-agent-reading-spacer]");
  await expect.poll(async () => (await room.boundingBox())?.height).toBe(0);
});

test("whoever opens a chat can write at once, and finds what is unfolded under the pointer", async () => {
  const { page } = client;
  await page.getByRole("link", { name: "整理 Beta 反馈" }).click();
  const composer = page.getByPlaceholder("描述你想完成的任务");
  await expect
    .poll(() => composer.evaluate((field) => field === document.activeElement))
    .toBe(true);
  const tools = conversation().getByRole("button", { name: "3 个工具调用" });
  // The chat may still be moving to its end until the press.
  const pressed = await tools.evaluateHandle((button) => {
    const top = new Promise<number>((resolve) => {
      const tell = () => resolve(button.getBoundingClientRect().top);
      button.addEventListener("click", tell, { capture: true, once: true });
    });
    return { top };
  });
  await tools.click();
  await conversation().getByRole("button", { name: "documents read" }).waitFor();
  expect((await tools.boundingBox())?.y).toBe(await pressed.evaluate(({ top }) => top));
});
