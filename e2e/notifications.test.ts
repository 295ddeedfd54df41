import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, test } from "vitest";
import { addressOpenedBy, type Client, startClient } from "./client";

/** In the page. */
declare const window: Required<Window>;

const site = createServer((_request, response) => {
  response.setHeader("Content-Type", "text/html");
  response.end('<title>Invoice</title><a target="_blank" href="https://bank.example/pay">Pay</a>');
});
let invoice: string;
let client: Client;

beforeAll(async () => {
  await once(site.listen(0, "127.0.0.1"), "listening");
  invoice = `http://127.0.0.1:${(site.address() as AddressInfo).port}/invoices/七月`;
  client = await startClient();
  await client.page.getByRole("navigation").first().waitFor();
});

afterAll(async () => {
  await client?.close();
  site.close();
});

test("a notification is shown once, and its click brings the hidden client to the right place", async () => {
  const { app, page } = client;
  const shown = await app.evaluateHandle(({ Notification }) => {
    const notifications: Electron.Notification[] = [];
    Notification.isSupported = () => true;
    Notification.prototype.show = function () {
      notifications.push(this);
    };
    return notifications;
  });
  const notify = (...ids: string[]) =>
    page.evaluate(async (ids) => {
      for (const appNotificationId of ids) {
        const ext = { appNotificationId, href: `/${appNotificationId}` };
        await window.api.showOsNotification({ title: "Zavik", body: "A new comment", ext });
      }
    }, ids);
  const countShown = () => shown.evaluate(({ length }) => length);
  const isVisible = () =>
    app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.isVisible());

  await notify("feed", "settings", "feed");
  expect(await countShown()).toBe(2);
  // Two of the client's own, which the service knows nothing of.
  await notify("", "");
  expect(await countShown()).toBe(4);
  await app.evaluate(() => {
    const { now } = Date;
    Date.now = () => now() + 61_000;
  });
  await notify("feed");
  expect(await countShown()).toBe(5);

  await app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.close());
  await expect.poll(isVisible).toBe(false);
  await shown.evaluate(([, settings]) => settings?.emit("click"));
  await page.waitForURL("**#/settings");
  await expect.poll(isVisible).toBe(true);
});

test("the badge shows whole numbers from 0", async () => {
  for (const [count, shown] of [
    [3.7, 3],
    [-2, 0],
    [5, 5],
    [Number.NaN, 0],
  ]) {
    await client.page.evaluate((count) => window.api.setBadgeCount(count as number), count);
    expect(await client.app.evaluate(({ app }) => app.getBadgeCount())).toBe(shown);
  }
});

test("a page of the web site opens in one window, without access to the host", async () => {
  const { app, page } = client;
  const open = (address: string) =>
    page.evaluate((address) => window.api.openDetailsInApp(address), address);

  const [details] = await Promise.all([app.waitForEvent("window"), open(invoice)]);
  const link = details.getByRole("link", { name: "Pay" });
  await link.waitFor();
  await open(invoice);
  expect(app.windows()).toHaveLength(2);
  expect(await details.evaluate(() => "api" in window || "electron" in window)).toBe(false);
  expect(await addressOpenedBy(client, () => link.click())).toBe("https://bank.example/pay");

  await expect(open("http://files.localhost/")).rejects.toThrow(
    "Blocked details URL: http://files.localhost/",
  );
});

test("a page with unsaved work is left only when the user says so", async () => {
  const { app } = client;
  const details = app.windows()[1];
  await details?.evaluate("addEventListener('beforeunload', (event) => event.preventDefault())");
  const closeAndAnswer = (choice: number) =>
    app.evaluate(
      ({ BrowserWindow, dialog }, choice) =>
        new Promise((resolve) => {
          dialog.showMessageBoxSync = () => {
            resolve(choice);
            return choice;
          };
          BrowserWindow.getAllWindows()[1]?.close();
        }),
      choice,
    );

  await closeAndAnswer(1);
  expect(await details?.title()).toBe("Invoice");
  await closeAndAnswer(0);
  await expect.poll(() => app.windows().length).toBe(1);
});
