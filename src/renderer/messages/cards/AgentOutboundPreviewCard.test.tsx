// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import { installTestHost } from "../../../../dev/testing/host";
import { AgentOutboundPreviewCard } from "./AgentOutboundPreviewCard";

const host = installTestHost();

test("an older status does not undo what the user has decided, and both panes show it", async () => {
  await host.signIn("linyue");
  await host.dev({ rules: [{ path: "*/status", status: 404, hold: "status", times: 2 }] });
  const root = createRoot(document.body);
  const card = {
    payload: { eventId: "evt16", messagePreview: "您好" },
    sessionId: "ses07",
    isVerified: true,
  };
  await act(async () =>
    root.render([
      <AgentOutboundPreviewCard key={1} {...card} />,
      <AgentOutboundPreviewCard key={2} {...card} />,
    ]),
  );
  const refuse = [...document.querySelectorAll("button")].find((one) => one.textContent === "拒绝");
  const outcomes = () => [...document.querySelectorAll("footer p")].map((one) => one.textContent);
  await act(async () => refuse?.click());
  await expect.poll(outcomes).toEqual(["已拒绝，未发送", "已拒绝，未发送"]);

  await act(() => host.dev({ release: "status" }));
  await act(() => new Promise((resolve) => setTimeout(resolve)));
  expect(outcomes()).toHaveLength(2);
  await act(() => root.unmount());
});

test("a message that was sent on another device says so once the user is back", async () => {
  const root = createRoot(document.body);
  const status = (word: string) => ({ path: "*/status", status: 200, body: { status: word } });
  await host.dev({ rules: [status("PENDING"), status("APPROVED")] });
  const payload = { eventId: "evt17", messagePreview: "您好" };
  await act(async () =>
    root.render(<AgentOutboundPreviewCard payload={payload} sessionId="ses07" isVerified />),
  );
  await expect.poll(() => host.requests("*/evt17/status")).toHaveLength(1);
  expect(document.body.textContent).toContain("确认发送");
  window.dispatchEvent(new Event("focus"));
  await expect.poll(() => document.body.textContent).toContain("已发送");
  await act(() => root.unmount());
});
