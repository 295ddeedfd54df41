import type { Locator } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { dev, listen, requests } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient({ pace: 0 });

beforeAll(async () => {
  await client.page.setViewportSize({ width: 1440, height: 900 });
});

const split = () => client.page.getByRole("button", { name: "向右分屏" });
const panes = () => client.page.locator("[data-focused]");
const pane = (title: string) =>
  panes().filter({ has: client.page.getByRole("heading", { name: title }) });
const composer = (of: Locator) => of.getByPlaceholder("描述你想完成的任务");
const titles = () => panes().getByRole("heading", { level: 2 }).allTextContents();

/** Drags a pane by its handle to a place in another one, given as shares of its size. */
async function movePane(source: Locator, target: Locator, [x, y]: [number, number]) {
  const box = await target.boundingBox();
  if (!box) throw new Error("The pane is not shown");
  const targetPosition = { x: box.width * x, y: box.height * y };
  await source.getByRole("button", { name: "拖动分屏" }).dragTo(target, { targetPosition });
}

/** No screen offers sessions to drag yet, but panes take them. */
const dropSession = (target: Locator, sessionId: string, [x, y]: [number, number]) =>
  target.evaluate(
    (element, [id, x, y]) => {
      const { left, top, width, height } = element.getBoundingClientRect();
      const dataTransfer = new DataTransfer();
      dataTransfer.setData("application/x-zavik-agent-session", JSON.stringify({ sessionId: id }));
      const place = { clientX: left + width * x, clientY: top + height * y };
      for (const type of ["dragenter", "dragover", "drop"]) {
        const init = { bubbles: true, cancelable: true, dataTransfer, ...place };
        element.dispatchEvent(new DragEvent(type, init));
      }
    },
    [sessionId, x, y] as const,
  );

test("an answer goes on while its pane is split, moved and kept from being merged away", async () => {
  const { page } = client;
  await composer(panes()).fill("wait");
  await composer(panes()).press("Enter");
  const answer = page.getByText("我先停在这里，等你继续。");
  await answer.waitFor();

  await split().click();
  await expect.poll(titles).toEqual(["wait", "新对话"]);
  await movePane(pane("wait"), pane("新对话"), [0.9, 0.5]);
  await expect.poll(titles).toEqual(["新对话", "wait"]);
  await movePane(pane("新对话"), pane("wait"), [0.5, 0.5]);
  await page.getByText("流式生成中，无法合并分屏。").waitFor();
  expect(await titles()).toEqual(["新对话", "wait"]);

  await expect.poll(() => answer.count()).toBe(1);
  expect(await requests({ path: "/v1/chat/stream" })).toHaveLength(1);
  expect(await requests({ path: "/v1/chat/sessions/*/st*" })).toEqual([]);
  await pane("wait").getByRole("button", { name: "停止生成" }).click();
});

test("a pane takes its draft and its settings along when it is moved", async () => {
  await composer(pane("新对话")).fill("还没写完");
  await pane("新对话").getByRole("radio", { name: "询问" }).click();
  await movePane(pane("新对话"), pane("wait"), [0.5, 0.9]);
  await expect.poll(titles).toEqual(["wait", "新对话"]);
  await expect.poll(() => composer(pane("新对话")).inputValue()).toBe("还没写完");
  await expect
    .poll(() => pane("新对话").getByRole("radio", { name: "询问" }).isChecked())
    .toBe(true);
  expect(await pane("wait").getByRole("radio", { name: "询问" }).isChecked()).toBe(false);
});

test("two panes with one chat are one: in what is written, answered and stopped", async () => {
  const { page } = client;
  const sessionId = (await requests({ path: "/v1/chat/sessions/*/stop" }))
    .at(-1)
    ?.path.split("/")[4];
  await dropSession(pane("新对话"), sessionId ?? "", [0.5, 0.5]);
  await expect.poll(titles).toEqual(["wait", "wait"]);
  const [first, second] = [panes().first(), panes().last()];
  await composer(first).fill("wait");
  await expect.poll(() => composer(second).inputValue()).toBe("wait");
  await composer(second).press("Enter");
  for (const one of [first, second]) {
    await expect.poll(() => one.getByText("我先停在这里，等你继续。").count()).toBe(2);
  }
  const stop = page.getByRole("button", { name: "停止生成" });
  await stop.first().click();
  await expect.poll(() => stop.count()).toBe(0);
  expect(await requests({ path: "/v1/chat/stream" })).toHaveLength(2);

  await composer(first).fill("wait");
  await composer(first).press("Enter");
  await expect.poll(() => second.getByText("我先停在这里，等你继续。").count()).toBe(3);
  await second.getByRole("button", { name: "新对话" }).click();
  await expect.poll(titles).toEqual(["wait", "新对话"]);
  await stop.click();
  await expect.poll(() => stop.count()).toBe(0);
});

test("whoever works in one pane hears what is answered in the other, and in which", async () => {
  const said = await listen(client);
  await dev({ rules: [{ path: "/v1/chat/stream", hold: "turn" }] });
  await composer(pane("wait")).fill("好了叫我");
  await composer(pane("wait")).press("Enter");
  await composer(pane("新对话")).click();
  await dev({ release: "turn" });
  const answers = async () => (await said()).filter((text) => text.includes("收到：好了叫我"));
  await expect.poll(answers).toEqual([expect.stringMatching(/^wait\n/)]);
  await composer(pane("wait")).fill("我看着");
  await composer(pane("wait")).press("Enter");
  const seen = async () => (await said()).filter((text) => text.includes("收到：我看着"));
  await expect.poll(seen).toEqual([expect.not.stringMatching(/^wait\n/)]);
});

test("sessions are dropped into panes and beside them, up to six", async () => {
  const { page } = client;
  await dropSession(pane("wait"), "ses01", [0.5, 0.5]);
  await expect.poll(titles).toEqual(["整理 Beta 反馈", "新对话"]);
  await dropSession(pane("整理 Beta 反馈"), "ses02", [0.1, 0.5]);
  await expect.poll(titles).toEqual(["本周竞品动态", "整理 Beta 反馈", "新对话"]);
  for (let count = 4; count <= 6; count++) {
    await split().click();
    await expect.poll(() => panes().count()).toBe(count);
  }
  await dropSession(pane("本周竞品动态"), "ses03", [0.5, 0.1]);
  await page.getByText("最多支持 6 个分屏，无法再拆分。").waitFor();
  expect(await panes().count()).toBe(6);

  await pane("本周竞品动态").getByRole("button", { name: "关闭分屏" }).focus();
  await page.keyboard.press("Enter");
  await expect.poll(() => panes().count()).toBe(5);
  const typesOn = () => page.locator("[data-focused=true] textarea:focus").count();
  await expect.poll(typesOn).toBe(1);
});

test("six panes are answered at once, and hold up nothing else", async () => {
  await split().click();
  await expect.poll(() => panes().count()).toBe(6);
  for (const one of await panes().all()) {
    await composer(one).fill("wait");
    await composer(one).press("Enter");
  }
  const answered = panes().filter({ hasText: "我先停在这里，等你继续。" });
  await expect.poll(() => answered.count()).toBe(6);
  // As a part of a meeting's recording goes there.
  await client.page.evaluate(() => fetch("http://localhost:12001/v1/version"));
});
