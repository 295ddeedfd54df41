// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { normalizeDetailResponse } from "@/renderer/client/events/eventDetails";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { typeInto } from "../../../dev/testing/typing";
import { mapRuntimeEventDetailToDesktop } from "./desktopEvent";
import type { DecideApproval } from "./EventApprovalForm";
import { EventApprovalPanel } from "./EventApprovalPanel";

let root: ReturnType<typeof createRoot>;
beforeEach(() => {
  root = createRoot(document.body.appendChild(document.createElement("div")));
});
afterEach(() => act(() => root.unmount()));

async function show(approvalMode: string, approvalStatus: string, decide?: DecideApproval) {
  const type = { id: "approval-request", slug: "approval-request", name: "审批请求", approvalMode };
  const { event } = normalizeDetailResponse({ event: { id: "e1", type, approvalStatus } });
  await act(async () =>
    root.render(
      <LocaleProvider>
        <EventApprovalPanel event={mapRuntimeEventDetailToDesktop(event)} decide={decide} />
      </LocaleProvider>,
    ),
  );
}

const buttons = () => [...document.querySelectorAll("button")];
const names = () => buttons().map(({ textContent }) => textContent);
const press = (name: string) =>
  act(async () =>
    buttons()
      .find(({ textContent }) => textContent === name)
      ?.click(),
  );

test("a decision is open in the feed's modes until it has been made, and on the web site if not here", async () => {
  const decide = vi.fn<DecideApproval>();
  await show("FEED", "CHANGES_REQUESTED", decide);
  expect(names()).toEqual(["通过", "要求修改", "拒绝"]);
  await show("FEED", "CHANGES_REQUESTED");
  expect(names()).toEqual(["在网站上打开"]);
  await show("BOTH", "APPROVED", decide);
  expect(names()).toEqual([]);
  await show("ENDPOINT", "PENDING", decide);
  expect(names()).toEqual([]);
});

test("a decision that is not taken says why, and leaves its comment", async () => {
  let answer = (_: Awaited<ReturnType<DecideApproval>>) => {};
  const decide = vi.fn<DecideApproval>(() => new Promise((resolve) => (answer = resolve)));
  await show("FEED", "PENDING", decide);
  const comment = document.querySelector("textarea");
  await typeInto(comment, " 太贵 ");
  await press("拒绝");
  expect(decide).toHaveBeenCalledExactlyOnceWith("REJECT", "太贵");
  expect(names()).toEqual(["提交中…", "要求修改", "拒绝"]);

  await act(async () => answer({ ok: false, error: "Unauthorized" }));
  expect(document.querySelector("[role=alert]")?.textContent).toBe("Unauthorized");
  expect(comment?.value).toBe(" 太贵 ");

  await press("通过");
  expect(document.querySelector("[role=alert]")).toBeNull();
  await act(async () => answer({ ok: false }));
  expect(document.querySelector("[role=alert]")?.textContent).toBe("提交失败，请重试。");
});
