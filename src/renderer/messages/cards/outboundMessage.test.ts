// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { beginMemberScope } from "@/renderer/client/session/memberScope";
import { installTestHost } from "../../../../dev/testing/host";
import { applyStatus, decide, fetchStatus, outboundMessage } from "./outboundMessage";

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
  beginMemberScope(null);
  const message = outboundMessage(EVENT, PREVIEW);
  applyStatus(message, await fetchStatus(EVENT));
  return message;
}

test("a message whose answer was lost is not called sent before the service says so", async () => {
  const message = await drawAnew();
  message.change({ text: "fail: 您好" });
  const netFetch = host.api.netFetch;
  const lost = vi.spyOn(host.api, "netFetch").mockImplementationOnce(async (request) => {
    await netFetch(request);
    throw new Error("net::ERR_CONNECTION_RESET");
  });
  await decide(message, "approve");
  lost.mockRestore();
  expect(message.get().mode).toBe("pending");

  const later = await drawAnew();
  expect(later.get()).toMatchObject({ mode: "pending", text: "fail: 您好" });
  later.change({ text: "您好" });
  await decide(later, "approve");
  expect((await drawAnew()).get()).toMatchObject({ mode: "approved", text: "您好" });
  const sent = await host.requests(`/v1/chat/outbound-approvals/${EVENT}/decide`);
  const keys = sent.map(({ body }) => (body as { idempotencyKey: string }).idempotencyKey);
  expect(keys).toHaveLength(2);
  expect(keys[0]).toBe(keys[1]);
});

test("a message approved elsewhere shows the agent's text, not what was being typed here", async () => {
  const message = await drawAnew();
  message.change({ text: "您好，稍等" });
  await host.dev({ rules: [{ path: "*/decide", status: 403, body: { error: "没有权限" } }] });
  await decide(message, "approve");
  expect(message.get()).toMatchObject({ mode: "pending", error: "没有权限", text: "您好，稍等" });

  await setStatus("APPROVED");
  applyStatus(message, await fetchStatus(EVENT));
  expect(message.get()).toMatchObject({ mode: "approved", text: PREVIEW });
});
