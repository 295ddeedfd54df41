// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, test } from "vitest";
import { installTestHost } from "../../../../../dev/testing/host";
import { AgentTimelineEventProposalCard } from "./AgentTimelineEventProposalCard";

const host = installTestHost();

test("a yes publishes what the card has shown", async () => {
  await host.signIn("linyue");
  const body = `${"第一段。".repeat(400)}\n\n最后一段。`;
  const payload = { title: "发布步骤", body, sourceAttachmentIds: ["file1", "file2"] };
  const root = createRoot(document.body);
  await act(async () =>
    root.render(
      <MemoryRouter>
        <AgentTimelineEventProposalCard payload={payload} sessionId="ses07" isVerified />
      </MemoryRouter>,
    ),
  );
  expect(document.querySelector("pre")?.textContent).toBe(body);
  expect(document.body.textContent).toContain("2 个文件");

  await act(async () => document.querySelector("button")?.click());
  await expect.poll(() => document.querySelector("header")?.textContent).toBe("时间线事件已创建");
  const [sent] = await host.requests("*/timeline-events/confirm");
  expect(sent?.body).toEqual(payload);
  // From now on the event holds the text.
  expect(JSON.stringify(localStorage)).not.toContain("最后一段");
  await act(() => root.unmount());
});
