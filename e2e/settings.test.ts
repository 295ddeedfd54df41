import { chmodSync, mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join, resolve } from "node:path";
import jsQR from "jsqr";
import { PNG } from "pngjs";
import { afterAll, beforeAll, expect, test } from "vitest";
import {
  type Client,
  dev,
  letFolderBeChosen,
  requests,
  signIn,
  startClient,
  switchOrganization,
} from "./client";

/** In the page. */
declare const window: Required<Window>;

const programs = mkdtempSync(join(tmpdir(), "programs-"));
const claude = join(programs, "claude");
let client: Client;

beforeAll(async () => {
  writeFileSync(claude, "#!/bin/sh\necho '2.1.0 (Claude Code)'\n");
  chmodSync(claude, 0o755);
  await dev({ reset: true });
  client = await startClient({ env: { PATH: programs + delimiter + process.env.PATH } });
  await signIn(client);
  await openSettings();
});
afterAll(() => client?.close());

const openSettings = () => client.page.getByRole("link", { name: "设置" }).click();
const group = (title: string) => client.page.getByRole("region", { name: title });
const button = (name: string) => client.page.getByRole("button", { name, exact: true });

/** The changes that the client has ordered at the service. */
async function changes(path: string) {
  const sent = await requests({ path });
  return sent
    .filter(({ method }) => method !== "GET")
    .map(({ method, status }) => [method, status]);
}

test("theme and language change at once everywhere", async () => {
  const { page } = client;
  const root = () => page.evaluate(() => ({ ...document.documentElement.dataset }));
  await page.getByRole("radio", { name: "深色" }).click();
  await expect.poll(root).toMatchObject({ theme: "dark" });
  await page.getByRole("radio", { name: "English" }).click();
  await page.getByRole("heading", { name: "Settings" }).waitFor();
  await page.getByRole("link", { name: "Colleague circle" }).waitFor();
  await page.keyboard.press("ArrowLeft");
  await page.getByRole("link", { name: "同事圈" }).waitFor();
  await page.getByRole("radio", { name: "浅色" }).click();
  await expect.poll(root).toMatchObject({ theme: "light" });
});

test("a service that is gone is told of wherever it counts, until it is back", async () => {
  const { page } = client;
  const connection = group("连接");
  const offlineChats = page.getByRole("complementary").getByTitle("本机离线");
  async function comeBack() {
    await page.getByRole("link", { name: "知识库" }).click();
    await openSettings();
  }
  await connection.getByText("已连接").waitFor();
  const before = await offlineChats.count();
  await dev({ rules: [{ path: "/*", drop: "before", times: 1000 }] });
  await comeBack();
  await connection.getByText("网络暂时不可用").waitFor();
  expect(await offlineChats.count()).toBeGreaterThan(before);
  await dev({ rules: [] });
  await comeBack();
  await connection.getByText("已连接").waitFor();
  expect(await offlineChats.count()).toBe(before);
});

test("a phone is paired by a code, let in by the user and shut out again", async () => {
  const { page } = client;
  const host = group("本机 Host");
  await button("生成新配对码").click();
  const picture = PNG.sync.read(await host.getByRole("img", { name: "配对" }).screenshot());
  const code = jsQR(new Uint8ClampedArray(picture.data), picture.width, picture.height);
  const computer = await page.evaluate(() => window.api.localExecutor.getHostState());
  const typed = await host.locator("code").textContent();
  expect(code?.data).toBe(`zavikfeed://pair?host=${computer?.hostId}&code=${typed}`);

  const [pairing] = await page.evaluate(() => window.api.localExecutor.listPairings());
  const phone = { clientDeviceId: "phone1", clientLabel: "林悦的手机", clientPlatform: "ios" };
  await dev({ patch: { record: "pairing", id: pairing?.id, set: phone } });
  await host.getByText("林悦的手机 · ios").waitFor();

  await dev({ rules: [{ path: "*/approve", status: 500, body: "busy" }] });
  await button("批准").click();
  const failure = host.getByText("pairing approve failed (500): busy");
  await failure.waitFor();
  await button("批准").click();
  await button("撤销").waitFor();
  expect(await host.getByText("等待手机扫码认领中").count()).toBe(0);
  await button("撤销").click();
  await expect.poll(() => failure.count()).toBe(0);
  await host.getByText("暂无已配对设备").waitFor();
  await expect
    .poll(() => changes("*/pairings/*"))
    .toEqual([
      ["POST", 500],
      ["POST", 200],
      ["DELETE", 200],
    ]);
});

test("an installed coding agent gets a folder to work in, and loses it again", async () => {
  const agents = group("本机 CLI");
  await agents.getByText("v2.1.0 (Claude Code)").waitFor();
  await letFolderBeChosen(client, "/home/linyue/my-repo");
  await button("新建连接器").click();
  await agents.getByRole("button", { name: /^工作区/ }).click();
  await button("创建").click();
  await agents.getByText("Claude Code · my-repo").waitFor();
  await button("删除").click();
  await button("确认删除").click();
  await agents.getByText("还没有连接器").waitFor();
  await expect
    .poll(() => changes("/api/agents/local-cli-connectors*"))
    .toEqual([
      ["POST", 200],
      ["DELETE", 200],
    ]);
});

test("MCP servers are started from the file that the user has changed", async () => {
  const mcpServers = {
    files: { command: "node", args: [resolve("dev/testing/mcpServer.mjs")] },
    calendar: { command: "calendar-mcp" },
  };
  const file = join(client.userDataDir, "zavik.desktop.mcp.json");
  writeFileSync(file, JSON.stringify({ mcpServers }));
  const servers = group("本机 MCP").getByRole("listitem");
  await button("重新加载").click();
  await expect
    .poll(() => servers.allTextContents())
    .toEqual(["files已连接9 个工具", "calendar错误spawn calendar-mcp ENOENT"]);

  writeFileSync(file, "{");
  await button("重新加载").click();
  await group("本机 MCP").getByText(`Invalid JSON in ${file}`).waitFor();
  expect(await servers.count()).toBe(2);
});

test("nothing of the old organisation stays or is sent after a switch", async () => {
  const { page } = client;
  const hostId = () =>
    page.evaluate(async () => (await window.api.localExecutor.getHostState())?.hostId ?? "none");
  const oldHostId = await hostId();
  const connector = { id: "old", name: "旧组织的连接器", isEnabled: true };
  const late = { hold: "qingyu", status: 200, body: { connectors: [connector] } };
  await dev({ rules: [{ path: "/api/agents/local-cli-connectors", ...late }] });
  await page.goBack();
  await page.goForward();
  await button("生成新配对码").click();
  await group("本机 Host").getByRole("img").waitFor();
  await button("新建连接器").click();

  await switchOrganization(client, "Harbor Lab 港湾实验室");
  const agents = group("本机 CLI");
  await agents.getByText("还没有连接器").waitFor();
  await dev({ release: "qingyu" });
  await expect
    .poll(async () => (await requests({ path: "/api/agents/*" })).every(({ status }) => status))
    .toBe(true);
  await expect.poll(hostId).not.toBe(oldHostId);
  const sent = await requests();
  const mixed = sent.filter(
    (request) =>
      request.headers["x-organization-id"] === "harbor" &&
      JSON.stringify([request.path, request.query, request.body]).includes(oldHostId),
  );
  expect(mixed).toEqual([]);
  const asked = sent.filter(
    ({ path, headers }) =>
      path === "/api/agents/local-cli-connectors" && headers["x-organization-id"] === "harbor",
  );
  expect(asked).toHaveLength(1);
  expect(await agents.getByText(connector.name).count()).toBe(0);
  expect(await group("本机 Host").getByRole("img").count()).toBe(0);
  expect(await button("创建").count()).toBe(0);
});
