// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { installTestHost } from "../../../../dev/testing/host";
import { markNotificationRead } from "../notifications";
import { stageOf } from "./calls";
import { inMemberOrder } from "./memberScope";
import { switchDesktopOrganization } from "./organizations";

const host = installTestHost();
const PATH = "/v1/notifications/n1/read";

beforeEach(async () => {
  await host.dev({ reset: true });
  host.stored.clear();
  vi.spyOn(console, "info").mockImplementation(() => {});
});

const markRead = () => markNotificationRead("n1");

test("what is ordered in one organisation neither begins nor ends in another", async () => {
  await host.signIn("linyue");
  await host.dev({ rules: [{ path: PATH, hold: "read", status: 500 }] });
  const onItsWay = markRead();
  await expect.poll(() => host.requests(PATH)).toHaveLength(1);
  host.stored.set("zavik.desktop.expiresAt", "2020-01-01T00:00:00.000Z");
  await host.dev({ rules: [{ path: "/v1/auth/refresh", hold: "renewal" }] });
  const notYetSent = markRead();
  await switchDesktopOrganization("harbor");
  await host.dev({ release: "read" });
  await host.dev({ release: "renewal" });

  await expect(onItsWay).rejects.toThrow(expect.objectContaining({ name: "AbortError" }));
  await expect(notYetSent).rejects.toThrow(expect.objectContaining({ name: "AbortError" }));
  expect(await host.requests(PATH)).toHaveLength(1);
});

test("a switch lets the first of two writes end, and the second not begin", async () => {
  await host.signIn("linyue");
  await host.dev({ rules: [{ path: PATH, hold: "read", status: 200 }] });
  const first = inMemberOrder("n1", markRead).catch(stageOf);
  const second = inMemberOrder("n1", markRead).catch(stageOf);
  await expect.poll(() => host.requests(PATH)).toHaveLength(1);
  await switchDesktopOrganization("harbor");
  await host.dev({ release: "read" });
  expect([await first, await second]).toEqual(["done", undefined]);
  expect(await host.requests(PATH)).toHaveLength(1);
});

test("calls that are made at once with a stale token renew it once", async () => {
  await host.signIn("linyue", "2020-01-01T00:00:00.000Z");
  await Promise.allSettled([markRead(), markRead()]);
  expect(await host.requests("/v1/auth/refresh")).toHaveLength(1);
  expect(await host.requests(PATH)).toHaveLength(2);
});

test("whoever a renewal in vain has kept back hears of the next answer", async () => {
  await host.signIn("linyue", "2020-01-01T00:00:00.000Z");
  await host.dev({ rules: [{ path: "/v1/auth/refresh", status: 503, times: 3 }] });
  await expect(markRead()).rejects.toThrow("503");
  // Long after all that other tests have told of.
  vi.spyOn(performance, "now").mockReturnValue(performance.now() + 60_000);
  const returned = new Promise((resolve) => window.addEventListener("online", resolve));
  await markRead().catch(() => {});
  await returned;
});

test("a signed-out user is told to sign in", async () => {
  await expect(markRead()).rejects.toThrow("未登录，请先完成浏览器登录");
  expect(await host.requests(PATH)).toHaveLength(0);
});
