import { afterAll, beforeAll, expect, test } from "vitest";
import { type Client, dev, requests, signIn, startClient, switchOrganization } from "./client";

let client: Client;

beforeAll(async () => {
  await dev({ reset: true });
  client = await startClient();
  await signIn(client);
});
afterAll(() => client?.close());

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
  // The chat asks before it writes or runs anything.
  await page.evaluate(() => {
    const bySession = { ses01: { permissionMode: "normal", organizationId: "qingyu" } };
    localStorage.setItem(
      "zavik.desktop.sessionLocal",
      JSON.stringify({ bySession, byPane: {}, migratedLegacy: true }),
    );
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
  await switchOrganization(client, "Harbor Lab 港湾实验室");
  const harborChats = ["Handover notes: first pass", "传感器校准"];
  await expect.poll(chats).toEqual(harborChats);
  expect(address()).toBe("#/agent");

  await dev({ release: "qingyu" });
  await released("/v1/chat/sessions");
  await released("/v1/notifications");
  expect(await chats()).toEqual(harborChats);
  expect(await bell().textContent()).toBe("1");
  await page.goBack();
  expect(address()).toBe("#/agent");

  await switchOrganization(client, "青屿科技");
  await expect.poll(async () => (await chats())[0]).toBe("整理 Beta 反馈");
  const switches = await requests({ path: "/v1/organizations/*/switch" });
  expect(switches.map(({ path }) => path.split("/")[3])).toEqual(["harbor", "qingyu"]);
  const stored = await page.evaluate(() => localStorage.getItem("zavik.desktop.sessionLocal"));
  expect(JSON.parse(stored ?? "").bySession.ses01.permissionMode).toBe("normal");
});
