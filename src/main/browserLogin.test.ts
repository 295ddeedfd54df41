import { once } from "node:events";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { json } from "node:stream/consumers";
import { shell } from "electron";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { startBrowserLogin } from "./browserLogin";

const folder = vi.hoisted(() => ({ userData: "" }));
vi.mock("electron", () => ({
  app: { getPath: () => folder.userData },
  shell: { openExternal: vi.fn() },
}));
const openExternal = vi.mocked(shell.openExternal);

const tokens = { accessToken: "a", refreshToken: "r", expiresAt: "later", sessionId: "s" };
const harbor = { id: "o1", name: " Harbor ", slug: "harbor", isDefault: true, logoUrl: "/logo" };

let base = "";
let reply: { status: number; body: string };
const exchanged: { url?: string; code: string; device: { clientDeviceId: string } }[] = [];

const service = createServer(async (request, response) => {
  exchanged.push({
    url: request.url,
    ...((await json(request)) as { code: string; device: never }),
  });
  response.writeHead(reply.status).end(reply.body);
});

beforeAll(async () => {
  folder.userData = mkdtempSync(join(tmpdir(), "browser-login-"));
  service.listen(0, "127.0.0.1");
  await once(service, "listening");
  base = `http://127.0.0.1:${(service.address() as AddressInfo).port}`;
});

beforeEach(() => {
  vi.spyOn(console, "info").mockImplementation(() => {});
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

afterAll(() => {
  service.close();
  rmSync(folder.userData, { recursive: true });
});

/** Plays the browser: comes back with these queries, one after another. */
function comeBackWith(visits: ((state: string) => string)[], answers: string[] = []) {
  openExternal.mockImplementation(async (address) => {
    const page = new URL(address).searchParams;
    for (const visit of visits) {
      const target = new URL(visit(page.get("state") ?? ""), page.get("redirect_uri") ?? "");
      const response = await fetch(target);
      answers.push(`${response.status} ${(await response.text()).match(/<h1>(.*)<\/h1>/)?.[1]}`);
    }
  });
}

const validCallback = (state: string) => `/callback?code=c1&state=${state}`;

test("only a callback that knows the state signs in", async () => {
  reply = {
    status: 200,
    body: JSON.stringify({
      ...tokens,
      activeOrganizationId: "gone",
      user: { id: "u1", email: "ann@zavik.example" },
      organizations: [{ id: "o0", name: "No slug" }, harbor],
    }),
  };
  const answers: string[] = [];
  comeBackWith(
    [
      () => "/favicon.ico",
      () => "/callback?code=c0&state=wrong",
      (state) => `/callback?state=${state}`,
      validCallback,
    ],
    answers,
  );
  const session = await startBrowserLogin(`${base}/site`);

  const page = new URL(openExternal.mock.lastCall?.[0] ?? "");
  expect(page.origin + page.pathname).toBe(`${base}/auth/desktop`);
  expect(page.searchParams.get("state")).toMatch(/^[0-9a-f]{64}$/);
  await expect
    .poll(() => answers)
    .toEqual(["404 undefined", "400 登录回调无效", "400 登录回调无效", "200 已连接 Zavik Desktop"]);
  expect(session).toEqual({
    ...tokens,
    activeOrganizationId: "gone",
    user: { id: "u1", email: "ann@zavik.example", displayName: null, avatarUrl: null },
    organizationName: "Harbor",
    organizations: [harbor],
  });

  await startBrowserLogin(base);
  const deviceId = readFileSync(join(folder.userData, "zavik-client-device-id"), "utf8");
  expect(deviceId).toMatch(/^electron-[0-9a-f-]{36}$/);
  expect(exchanged.map(({ url, code, device }) => [url, code, device.clientDeviceId])).toEqual([
    ["/site/api/auth/desktop/exchange", "c1", deviceId],
    ["/api/auth/desktop/exchange", "c1", deviceId],
  ]);
});

test.each([
  [403, '{"error":"邀请码未兑换"}', "邀请码未兑换"],
  [502, "<html>Bad gateway</html>", "登录兑换失败（502）"],
  [200, JSON.stringify({ ...tokens, sessionId: undefined }), "登录兑换失败（200）"],
])("an exchange answered %i %s fails with a text for the user", async (status, body, message) => {
  reply = { status, body };
  comeBackWith([validCallback]);
  await expect(startBrowserLogin(base)).rejects.toThrow(message);
});

test("one signs in also where nothing can be stored", async () => {
  reply = { status: 200, body: JSON.stringify(tokens) };
  comeBackWith([validCallback]);
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const { userData } = folder;
  folder.userData = join(userData, "missing");
  expect(await startBrowserLogin(base)).toMatchObject(tokens);
  folder.userData = userData;
});

test("whoever asks again begins anew, and the page before signs nobody in any more", async () => {
  reply = { status: 200, body: JSON.stringify(tokens) };
  const opened = new Promise<string>((resolve) => {
    openExternal.mockImplementation(async (address) => resolve(address));
  });
  const first = startBrowserLogin(base);
  const page = new URL(await opened).searchParams;
  comeBackWith([validCallback]);
  expect(await startBrowserLogin(base)).toMatchObject(tokens);
  expect(await first).toBeNull();
  const late = `${page.get("redirect_uri")}?code=c2&state=${page.get("state")}`;
  await expect(fetch(late)).rejects.toThrow("fetch failed");
});

test("gives up when no browser opens, or nobody comes back within five minutes", async () => {
  openExternal.mockRejectedValue(new Error("no browser"));
  await expect(startBrowserLogin(base)).rejects.toThrow(
    "无法打开系统浏览器，请检查默认浏览器设置后重试。",
  );

  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const opened = new Promise((resolve) => {
    openExternal.mockImplementation(async (address) => resolve(address));
  });
  const login = startBrowserLogin(base);
  const expectation = expect(login).rejects.toThrow("浏览器登录已超时，请重试。");
  const redirect = new URL(String(await opened)).searchParams.get("redirect_uri") ?? "";
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  await expectation;
  await expect(fetch(redirect)).rejects.toThrow("fetch failed");
});
