// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { NetFetchResult } from "@/bridge/netFetch";
import { installTestHost } from "../../../../dev/testing/host";

const host = installTestHost();
const EVENT = "evt16";
const PREVIEW = "您好，Beta 已为您开放。";

beforeEach(async () => {
  localStorage.clear();
  await host.dev({ reset: true });
  await host.signIn("linyue");
});

const setStatus = (status: string) =>
  host.dev({ patch: { record: "outboundMessage", id: EVENT, set: { status } } });

/** The card as a start of the client finds it. */
async function drawAnew() {
  vi.resetModules();
  const { beginMemberScope } = await import("@/renderer/client/session/memberScope");
  beginMemberScope({ personId: "linyue", organizationId: "qingyu" });
  const cards = await import("./outboundMessage");
  const message = cards.outboundMessage(EVENT);
  const { mode } = message.get();
  if (mode !== "approved") cards.applyStatus(message, await cards.fetchStatus(EVENT));
  const approve = (text: string) => cards.decide(message, { ...approval, text });
  const textOf = (preview: string) => cards.textInPlaceOf(preview, message.get());
  return { ...cards, message, approve, textOf, beginMemberScope };
}

const approval = { action: "approve" as const, preview: PREVIEW };
const decisions = async () =>
  (await host.requests(`/v1/chat/outbound-approvals/${EVENT}/decide`)).map(
    ({ body }) => body as { editedText: string; idempotencyKey: string },
  );

/** Has something else happen to the next decision than to be sent. */
function onDecision(act: (send: () => Promise<NetFetchResult>) => Promise<NetFetchResult>) {
  const { netFetch } = host.api;
  const spy = vi.spyOn(host.api, "netFetch").mockImplementation(async (request) => {
    if (!request.url.endsWith("/decide")) return netFetch(request);
    spy.mockRestore();
    return act(() => netFetch(request));
  });
}

test("an approval whose answer was lost is unknown, and tried again as it was", async () => {
  const first = await drawAnew();
  onDecision(async (send) => {
    await send();
    throw new Error("net::ERR_CONNECTION_RESET");
  });
  await first.approve("您好");
  expect(first.message.get()).toMatchObject({ mode: "unknown", decided: { text: "您好" } });

  const later = await drawAnew();
  const { mode, decided } = later.message.get();
  expect(mode).toBe("unknown");
  // A sick service says nothing of the first try.
  await host.dev({ rules: [{ path: "*/decide", status: 500 }] });
  if (decided) await later.decide(later.message, decided);
  expect(later.message.get().mode).toBe("unknown");
  if (decided) await later.decide(later.message, decided);
  const [lost, ...repeated] = await decisions();
  expect(repeated).toEqual([lost, lost]);
  expect((await drawAnew()).message.get()).toMatchObject({ mode: "approved", decided });
});

test("a message that was not delivered may go out with another text, under the same key", async () => {
  const first = await drawAnew();
  await first.approve("fail: 您好");
  const later = await drawAnew();
  expect(later.message.get()).toMatchObject({
    mode: "pending",
    error: expect.stringContaining("发送失败"),
  });
  expect(later.textOf(PREVIEW)).toBe("fail: 您好");
  expect(later.textOf("另一段")).toBe("另一段");
  await later.approve("您好");
  expect(later.message.get().mode).toBe("approved");
  const [failed, sent] = await decisions();
  expect(sent?.idempotencyKey).toBe(failed?.idempotencyKey);
});

test("a decision stays with whoever has made it, also when they work elsewhere at its end", async () => {
  const { approve, beginMemberScope, outboundMessage } = await drawAnew();
  onDecision((send) => {
    beginMemberScope({ personId: "linyue", organizationId: "harbor" });
    return send();
  });
  await approve("您好");
  expect(outboundMessage(EVENT).get().mode).toBe("pending");
  const later = (await drawAnew()).message.get();
  expect(later).toMatchObject({ mode: "unknown", decided: { text: "您好" } });
});

test("what a gateway says does not count; what others decide shows the agent's text", async () => {
  const { message, approve, applyStatus, fetchStatus } = await drawAnew();
  const rules = [{ path: "*/status", status: 502, body: { status: "error" } }];
  await host.dev({ rules });
  applyStatus(message, await fetchStatus(EVENT));
  expect(message.get().mode).toBe("pending");

  await host.dev({ rules: [{ path: "*/decide", status: 403, body: { error: "没有权限" } }] });
  await approve("您好，稍等");
  expect(message.get()).toMatchObject({ mode: "pending", error: "没有权限" });
  await setStatus("APPROVED");
  applyStatus(message, await fetchStatus(EVENT));
  expect(message.get()).toMatchObject({ mode: "approved", decided: undefined });
});

test.each([
  ["APPROVED", "approved"],
  ["REJECTED", "rejected"],
])("what is %s elsewhere meanwhile is not decided again", async (status, mode) => {
  const { message, approve, decide } = await drawAnew();
  await setStatus(status);
  if (status === "REJECTED") await approve("您好");
  else await decide(message, { ...approval, action: "reject", text: "" });
  expect(message.get()).toMatchObject({ mode, error: null });
  expect(await decisions()).toEqual([]);
});
