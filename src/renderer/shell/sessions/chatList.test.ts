// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { chatOfSession } from "@/renderer/client/chats/chatRecords";
import { getDesktopAgentSessionsState } from "@/renderer/client/chats/chatSessionsStore";
import { changeSettings, settingsOf } from "@/renderer/client/chats/chatSettings";
import { installTestHost } from "../../../../dev/testing/host";
import { loadDesktopAgentSessions } from "./chatList";

const host = installTestHost();
const path = "/v1/chat/sessions";

const page = (count: number) => ({
  sessions: Array.from({ length: count }, (_, index) => ({ id: `chat${index}`, title: "Chat" })),
  nextCursor: null,
  hasMore: false,
});
const answer = (...replies: { status: number; body?: object }[]) =>
  host.dev({ rules: replies.map((reply) => ({ path, ...reply })) });
const shown = () => {
  const { sessions, loaded, error } = getDesktopAgentSessionsState();
  return { count: sessions.length, loaded, failed: error !== null };
};

afterEach(() => vi.restoreAllMocks());
beforeEach(async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  await host.dev({ reset: true });
  localStorage.clear();
  await host.signIn("linyue");
});

test("a busy service is asked three times; a failure leaves the chats in place", async () => {
  const waits: unknown[] = [];
  const { setTimeout } = globalThis;
  vi.spyOn(globalThis, "setTimeout").mockImplementation(((run: () => void, delay: number) => {
    // The next look for a service that was not well.
    if (delay >= 5000) return setTimeout(run, delay);
    waits.push(delay);
    queueMicrotask(run);
  }) as typeof setTimeout);

  await answer({ status: 503 }, { status: 503 }, { status: 200, body: page(2) });
  await loadDesktopAgentSessions();
  expect(shown()).toEqual({ count: 2, loaded: true, failed: false });

  await answer({ status: 503 }, { status: 429 }, { status: 503 }, { status: 200, body: page(5) });
  await loadDesktopAgentSessions();
  expect(shown()).toEqual({ count: 2, loaded: true, failed: true });
  expect(await host.requests(path)).toHaveLength(6);
  expect(waits).toEqual([400, 1200, 400, 1200]);

  await loadDesktopAgentSessions();
  expect(shown()).toEqual({ count: 5, loaded: true, failed: false });
});

test("a refusal is final, and without a first list nothing is said of how many there are", async () => {
  await answer({ status: 403 });
  await loadDesktopAgentSessions();
  expect(shown()).toEqual({ count: 0, loaded: false, failed: true });
  expect(await host.requests(path)).toHaveLength(1);
});

test("a chat that is missing in the list for once keeps what it may do here", async () => {
  const chatId = chatOfSession("ses01");
  changeSettings(chatId, { permissionMode: "normal" });
  await answer({ status: 200, body: page(0) });
  await loadDesktopAgentSessions();
  expect(settingsOf(chatId)).toMatchObject({ permissionMode: "normal" });
});
