// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { installTestHost } from "../../../../../dev/testing/host";
import { create, retract, timelineEvent } from "./timelineEvent";

const host = installTestHost();
vi.spyOn(console, "info").mockImplementation(() => {});

test.each([
  ["has taken it back", true, { mode: "retracted", error: undefined }],
  ["has not", false, { mode: "done", error: expect.stringContaining("可以重试") }],
])(
  "a retraction that nobody answers is told once the service can say that it %s",
  async (_, done, end) => {
    await host.signIn("linyue");
    const event = timelineEvent("Recorded", "ses01", { proposalId: `${done}` });
    await create(event, { title: "发布" });
    expect(event.get().mode).toBe("done");

    const nothing = { status: 502, body: "<html></html>" };
    await host.dev({
      rules: [
        { path: "/v1/agent-memory/retract", ...nothing, done },
        { path: "/v1/events/by-id/*", ...nothing, times: 1 },
      ],
    });
    vi.useFakeTimers({ toFake: ["setTimeout"] });
    const retracting = retract(event);
    expect(event.get().mode).toBe("retracting");
    while (event.get().mode === "retracting") await vi.advanceTimersByTimeAsync(1000);
    vi.useRealTimers();
    await retracting;
    expect(event.get()).toMatchObject(end);
  },
);
