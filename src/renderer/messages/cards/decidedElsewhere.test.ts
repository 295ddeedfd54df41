// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { installTestHost } from "../../../../dev/testing/host";
import { commit, connectionDraft } from "./mcpConnections/connectionDraft";
import { decide, projectRequest } from "./projectRequest";

const host = installTestHost();

beforeEach(async () => {
  await host.dev({ reset: true });
  await host.signIn("linyue");
});

test.each([
  [{ status: "APPROVED", project: { slug: "desk" } }, "approved", "/projects/desk/timeline"],
  [{ status: "REJECTED" }, "rejected", null],
  [{ status: "FAILED" }, "failed", null],
])(
  "a decision on a project that is %j changes nothing and shows so",
  async (set, mode, projectUrl) => {
    const request = projectRequest("prq01", "answer-desk");
    await host.dev({ patch: { record: "projectRequest", id: "prq01", set } });
    await decide(request, { action: "approve", note: "" });
    expect(request.get()).toMatchObject({ mode, projectUrl, error: null });
  },
);

test("a draft that somebody else has taken up does not claim the items ticked here", async () => {
  const payload = { batchId: "mcpd1", expiresAt: "2100-01-01", placementDefault: "SESSION_ONLY" };
  const items = [{ itemId: "weather", selectedDefault: true }];
  const draft = connectionDraft("ses07", { ...payload, items } as never);
  const set = { sessionId: "ses07", state: "committed", items, expiresAt: "2100-01-01" };
  await host.dev({ patch: { record: "mcpConnectionDraft", id: "mcpd1", set } });
  await commit(draft);
  expect(draft.get()).toMatchObject({ mode: "done", selectedItemIds: null });
});
