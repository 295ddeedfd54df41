import { beforeAll, expect, test } from "vitest";
import { type Client, dev, requests } from "./client";
import { signedInClient } from "./signedInClient";

/** Has the system keep its notices for the test. */
const noticesOf = ({ app }: Client) =>
  app.evaluateHandle(({ Notification }) => {
    const notices: Electron.Notification[] = [];
    Notification.isSupported = () => true;
    Notification.prototype.show = function () {
      notices.push(this);
    };
    return notices;
  });
let notices: Awaited<ReturnType<typeof noticesOf>>;

const client = signedInClient();

beforeAll(async () => {
  notices = await noticesOf(client);
  // From here on the client runs as one that was signed in when it started.
  await client.page.reload();
});

const bell = () => client.page.getByRole("button", { name: "通知" });
const appBadge = () => client.app.evaluate(({ app }) => app.getBadgeCount());
const summaries = () => notices.evaluate((shown) => shown.map(({ body }) => body));

/** The addresses by which the client has told the service that something is read. */
async function marked(below = "") {
  const marks = await requests({ method: "PATCH", path: `/v1/notifications${below}` });
  return marks.map(({ path }) => path);
}

function mention(chatSessionId: string) {
  const href = `/agent/${chatSessionId}`;
  return dev<{ notification: { id: string } }>({
    notify: { type: "CHAT_MENTION", href, chatSessionId, summary: `In ${chatSessionId}` },
  });
}

test("a new mention is announced unless its chat is open, and a click on it opens the chat", async () => {
  const { page } = client;
  await expect.poll(() => bell().textContent()).toBe("6");
  const chat = page.getByRole("link", { name: "整理 Beta 反馈" });
  await chat.click();
  await expect.poll(() => chat.getAttribute("aria-current")).toBe("page");

  await mention("ses01");
  await expect.poll(() => bell().textContent()).toBe("7");
  const { notification } = await mention("ses04");
  await expect.poll(() => bell().textContent()).toBe("8");
  await expect.poll(summaries).toEqual(["In ses04"]);
  await expect.poll(appBadge).toBe(8);

  await notices.evaluate(([notice]) => notice?.emit("click"));
  await page.waitForURL("**#/agent/ses04");
  await expect.poll(() => bell().textContent()).toBe("7");
  await expect.poll(() => marked("/*")).toEqual([`/v1/notifications/${notification.id}/read`]);
});

test("the inbox marks all as read; more than 99 unread ones are not counted out", async () => {
  await bell().click();
  await client.page.getByRole("menuitem", { name: "全部已读" }).click();
  await expect.poll(appBadge).toBe(0);
  await expect.poll(() => marked()).toEqual(["/v1/notifications"]);
  await client.page.keyboard.press("Escape");

  const many = { status: 200, body: { items: [], unreadCount: 100 }, times: 100 };
  await dev({ rules: [{ method: "GET", path: "/v1/notifications", ...many }] });
  await bell().click();
  await expect.poll(() => bell().textContent()).toBe("99+");
  await expect.poll(appBadge).toBe(100);
});
