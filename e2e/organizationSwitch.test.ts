import { expect, test } from "vitest";
import { dev, requests, signIn, signOut, switchOrganization } from "./client";
import { signedInClient } from "./signedInClient";

/** In the page. */
declare const window: Required<Window>;

const client = signedInClient();

const sidebar = () => client.page.getByRole("complementary");
const chats = () => sidebar().getByRole("listitem").getByRole("link").allTextContents();
const bell = () => client.page.getByRole("button", { name: "通知" });
const address = () => new URL(client.page.url()).hash;

/** Waits for the replies to the calls that were held back. */
async function released(path: string) {
  const answered = async () =>
    (await requests({ path })).every(({ status }) => status !== undefined);
  await expect.poll(answered).toBe(true);
}

test("after a switch nothing of the old organisation comes back, however late it arrives", async () => {
  const { page } = client;
  await sidebar().getByRole("link", { name: "整理 Beta 反馈" }).click();
  await expect.poll(() => bell().textContent()).toBe("6");
  // The chat asks before it writes or runs anything, as an earlier version has stored it.
  await page.evaluate(() => {
    const bySession = { ses01: { workspaceRoot: null, permissionMode: "normal" } };
    localStorage.setItem("zavik.desktop.sessionLocal", JSON.stringify({ bySession }));
  });

  const held = { method: "GET", hold: "qingyu" };
  await dev({
    rules: [
      { ...held, path: "/v1/chat/sessions" },
      { ...held, path: "/v1/notifications" },
    ],
  });
  await page.reload();
  await expect.poll(async () => (await requests({ path: "/v1/chat/sessions" })).length).toBe(2);
  const frame = await sidebar().elementHandle();
  await switchOrganization(client, "Harbor Lab 港湾实验室");
  const harborChats = ["Handover notes: first pass", "传感器校准"];
  await expect.poll(chats).toEqual(harborChats);
  await expect.poll(address).toBe("#/agent");

  await dev({ release: "qingyu" });
  await released("/v1/chat/sessions");
  await released("/v1/notifications");
  expect(await chats()).toEqual(harborChats);
  await expect.poll(() => bell().textContent()).toBe("1");
  await expect
    .poll(() => sidebar().getByRole("button", { name: "林悦" }).textContent())
    .toContain("Harbor");
  expect(await frame?.evaluate(({ isConnected }) => isConnected)).toBe(true);
  await page.goBack();
  await expect.poll(address).toBe("#/agent");

  await switchOrganization(client, "青屿科技");
  await expect.poll(async () => (await chats())[0]).toBe("整理 Beta 反馈");
  const switches = await requests({ path: "/v1/organizations/*/switch" });
  expect(switches.map(({ path }) => path.split("/")[3])).toEqual(["harbor", "qingyu"]);
  await expect.poll(address).toBe("#/agent/ses01");
  await expect.poll(() => page.getByRole("radio", { name: "询问" }).isChecked()).toBe(true);
});

test("of three panes, one with an answer on its way, one empty pane is left", async () => {
  const { page } = client;
  const panes = () => page.locator("[data-focused]");
  await dev({ pace: 0, holdAnswers: 1000 });
  await page.getByRole("link", { name: "翻译一段合同" }).click();
  await page.getByPlaceholder("描述你想完成的任务").fill("long");
  await page.keyboard.press("Enter");
  await panes().getByText("改句子比开会便宜").first().waitFor();
  for (const chat of ["本周竞品动态", "迁移步骤拆解"]) {
    await page.getByRole("button", { name: "向右分屏" }).click();
    await page.getByRole("link", { name: chat }).click();
  }
  await expect.poll(() => panes().getByRole("article").count()).toBeGreaterThan(4);

  await switchOrganization(client, "Harbor Lab 港湾实验室");
  await page.getByRole("heading", { name: "你好，我是Harbor Lab 港湾实验室的默认助手" }).waitFor();
  await expect.poll(() => panes().count()).toBe(1);
  // The way back leads through the old organisation's chats.
  await page.goBack();
  await expect.poll(address).toBe("#/agent");
  const since = String((await requests()).at(-1)?.n);

  // Two looks at a chat of the new organisation take as long as two at the old ones would.
  await page.getByRole("link", { name: "传感器校准" }).click();
  const looks = async () => {
    const read = await requests({ method: "GET", path: "/v1/chat/sessions/*", since });
    return read.map(({ path }) => path);
  };
  await expect.poll(async () => (await looks()).length).toBe(2);
  expect(new Set(await looks()).size).toBe(1);
  expect(await panes().getByText("改句子比开会便宜").count()).toBe(0);
});

test("somebody else who signs in finds nothing of the one before, who finds the open chat again", async () => {
  const { page } = client;
  await switchOrganization(client, "青屿科技");
  await page.getByRole("link", { name: "翻译一段合同" }).click();
  await page.getByRole("button", { name: "向右分屏" }).click();
  const field = page.getByPlaceholder("描述你想完成的任务");
  await field.last().fill("还没写完");
  const details = client.app.waitForEvent("window");
  const event = "http://localhost:3000/events/notification-delay";
  await page.evaluate((address) => window.api.openDetailsInApp(address), event);
  const closed = (await details).waitForEvent("close");
  await signOut(client, "林悦");

  await closed;
  await signIn(client, "chenmo");
  await page.getByRole("heading", { name: "你好，我是青屿科技的默认助手" }).waitFor();
  await expect.poll(() => field.inputValue()).toBe("");
  await expect.poll(address).toBe("#/agent");

  await signOut(client, "陈默");
  await signIn(client);
  await sidebar().getByRole("link", { name: "翻译一段合同" }).click();
  await signOut(client, "林悦");
  await signIn(client);
  await expect.poll(address).toBe("#/agent/ses05");
});

test("nobody begins a sentence in one organisation that would end in the next", async () => {
  const { page } = client;
  const field = page.getByPlaceholder("描述你想完成的任务").first();
  await field.click();
  await dev({
    rules: [{ method: "POST", path: "/v1/organizations/harbor/switch", hold: "switch" }],
  });
  const switched = switchOrganization(client, "Harbor Lab 港湾实验室");
  await page.getByRole("menu").getByText("正在切换组织…").waitFor();
  await field.click({ force: true });
  await page.keyboard.type("半句");
  expect(await field.inputValue()).toBe("");
  await dev({ release: "switch" });
  await switched;
  await expect.poll(chats).toContain("传感器校准");
  const hasFocus = () => field.evaluate((text) => text === document.activeElement);
  await expect.poll(hasFocus).toBe(true);
  expect(await field.inputValue()).toBe("");
});
