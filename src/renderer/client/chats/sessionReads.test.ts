// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { installTestHost } from "../../../../dev/testing/host";
import { readSession } from "./sessionReads";

const { dev, requests, signIn } = installTestHost();
const loads = async () => (await requests("/v1/chat/sessions/ses03")).length;

const said = (id: string, text: string) => ({
  record: "message",
  id,
  set: { sessionId: "ses03", role: "user", parts: [{ type: "text", text }] },
});
const session = (set: object) => ({ record: "chatSession", id: "ses03", set });

beforeEach(async () => {
  await dev({ reset: true });
  await dev({ patch: said("long", "A file. ".repeat(5000)) });
  await signIn("linyue");
});

test("a long session comes once for all who ask at the same time", async () => {
  const [first, second] = await Promise.all([readSession("ses03"), readSession("ses03")]);
  expect(first.messages.at(-1)?.id).toBe("long");
  expect(second).toEqual(first);
  expect(await loads()).toBe(1);
});

test.each([
  ["nothing has changed", {}, 1],
  ["something was said elsewhere", { patch: said("phone", "Hello") }, 2],
  ["it was answered anew", { patch: session({ updatedAt: new Date().toISOString() }) }, 2],
  ["an answer has begun", { patch: session({ activeRunId: "run1" }) }, 2],
  ["the list fails", { rules: [{ path: "/v1/chat/sessions", status: 403 }] }, 2],
  ["many others came before it", { patch: newerSessions() }, 1],
  [
    "many others came before it, and it has changed",
    { patch: [...newerSessions(), said("phone", "Hello")] },
    2,
  ],
  ["it was archived elsewhere", { patch: session({ archived: true }) }, 2],
])(
  "a long session that is here comes again only when it may have changed: %s",
  async (_, change, expected) => {
    await readSession("ses03");
    await dev(change);
    const { messages } = await readSession("ses03");
    expect(await loads()).toBe(expected);
    expect(messages.some(({ id }) => id === "phone")).toBe(
      JSON.stringify(change).includes("phone"),
    );
  },
);

test.each([
  ["names less than the session itself", { updatedAt: "2025-03-01T08:00:00.000Z" }, 2],
  ["does not tell when it has changed", {}, 3],
])("a long session comes as rarely as a list allows that %s", async (_, row, expected) => {
  const sessions = [{ id: "ses03", ...row }];
  await dev({ rules: [{ path: "/v1/chat/sessions", status: 200, body: { sessions }, times: 2 }] });
  for (let read = 0; read < 3; read += 1) await readSession("ses03");
  expect(await loads()).toBe(expected);
});

test("a list that never comes keeps nobody from the session", async () => {
  await readSession("ses03");
  await dev({ rules: [{ path: "/v1/chat/sessions", hold: "list" }] });
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const read = readSession("ses03");
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  await read;
  expect(await loads()).toBe(2);
});

test("an answer that is being written comes as it grows", async () => {
  await dev({ patch: session({ activeRunId: "run1" }) });
  await readSession("ses03");
  await readSession("ses03");
  expect(await loads()).toBe(2);
});

function newerSessions() {
  const set = { userId: "linyue", organizationId: "qingyu", updatedAt: "2099-01-01T00:00:00.000Z" };
  return Array.from({ length: 12 }, (_, index) => ({
    record: "chatSession",
    id: `new${index}`,
    set,
  }));
}
