import { readFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import {
  addressOpenedBy,
  type Client,
  dev,
  listen,
  requests,
  startAgain,
  startClient,
} from "./client";

/** In the page. */
declare const window: Required<Window>;

const signInButton = "#desktop-workspace-signin-cta";
const PAST = "2020-01-01T00:00:00.000Z";
let client: Client;

beforeAll(async () => {
  client = await startClient();
});

afterAll(() => client?.close());

function storedEntries(): Record<string, Record<string, string>> {
  return JSON.parse(readFileSync(join(client.userDataDir, "secure-tokens.json"), "utf8"));
}

const account = () => client.page.getByText("林悦");

test("the user signs in through the browser and stays signed in after a restart", async () => {
  const { page } = client;
  const openPage = () => addressOpenedBy(client, () => page.click(signInButton));
  const closed = await openPage();
  const address = new URL(await openPage());
  expect(address.pathname).toBe("/auth/desktop");
  expect(address.searchParams.get("state")).toMatch(/^[0-9a-f]{64}$/);

  const callback = new URL(address.searchParams.get("redirect_uri") ?? "");
  const icon = await fetch(new URL("/favicon.ico", callback));
  expect([icon.status, await icon.text()]).toEqual([404, ""]);
  const forged = await fetch(`${callback}?code=stolen&state=${"0".repeat(64)}`);
  expect([forged.status, await forged.text()]).toEqual([400, expect.stringContaining("未完成")]);
  const done = await fetch(`${address}&as=linyue`);
  expect([done.status, await done.text()]).toEqual([200, expect.stringContaining("已连接")]);
  await account().waitFor();
  await expect(fetch(`${closed}&as=tomas`)).rejects.toThrow("fetch failed");

  const entries = Object.entries(storedEntries());
  expect(entries.length).toBeGreaterThanOrEqual(5);
  for (const [, entry] of entries) expect(Object.keys(entry)).toEqual(["enc"]);

  await client.close();
  await startAgain(client);
  await account().waitFor();
  await expect.poll(() => client.page.locator(signInButton).count()).toBe(0);
});

const expireToken = () =>
  client.page.evaluate((past) => window.api.secureStore.set("zavik.desktop.expiresAt", past), PAST);

async function reloadWithExpiredToken() {
  await expireToken();
  await client.page.reload();
}

test("an expired token is renewed without a word, and a sick service signs nobody out", async () => {
  await dev({ revoke: "access", rules: [{ path: "/v1/auth/refresh", status: 502, times: 2 }] });
  await reloadWithExpiredToken();
  await expect
    .poll(async () => (await requests({ path: "/v1/auth/refresh" })).map(({ status }) => status))
    .toContain(502);
  await account().waitFor();
  await dev({ rules: [] });

  await reloadWithExpiredToken();
  await expect
    .poll(async () => (await requests({ path: "/v1/auth/refresh" })).map(({ status }) => status))
    .toContain(200);
  await account().waitFor();
});

test("a refused renewal leads from any screen back to the sign-in, which says why", async () => {
  const { page } = client;
  await page.getByRole("link", { name: "同事圈" }).click();
  const said = await listen(client);
  await dev({ revoke: "refresh" });
  // Renewals of the start may still be storing what they have got.
  await expect
    .poll(async () => {
      await expireToken();
      await page.evaluate(() => fetch("/api/agents").catch(() => {}));
      return page.url();
    })
    .toMatch(/#\/agent\?expired=1$/);
  await page.getByText("登录已失效，请重新登录").waitFor();
  await expect.poll(async () => (await said()).at(-1)).toContain("登录已失效，请重新登录");
  // The test itself may have stored the expiry once more.
  const { "zavik.desktop.expiresAt": _, ...kept } = storedEntries();
  const registration = expect.stringMatching(/^zavik\.desktop\.hostIdentity:linyue:qingyu:/);
  expect(Object.keys(kept)).toEqual([registration]);
});
