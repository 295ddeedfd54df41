// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { NetFetchRequest } from "@/bridge/netFetch";
import { installTestHost } from "../../../dev/testing/host";
import {
  isRuntimeAgentRunRetryable,
  listRuntimeAgentRuns,
  triggerRuntimeAgentRun,
} from "./agents/agentRuns";
import { listRuntimeAgents, replaceRuntimeAgentProjectScope } from "./agents/agents";
import { archiveChatSession, createChatSession } from "./chats/chatSessions";
import { confirmMemoryRecord } from "./chats/confirmations";
import { postRuntimeDocumentComment } from "./documents/documentReaders";
import {
  fetchRuntimeDocsBrowsePage,
  fetchRuntimeDocumentImage,
  importRuntimeDocument,
} from "./documents/documents";
import { listDocuments } from "./documents/webDocuments";
import { fetchFeedUnreadCount } from "./events/events";
import { fetchNotifications } from "./notifications";
import { listDesktopApprovals } from "./pairedHosts";
import { resolvePublicAssetDisplayUrls } from "./pictures/publicAssets";

// The development service answers only what screens ask for, so these meet a host that notes them.

const host = installTestHost();
const { netFetch } = host.api;

beforeEach(async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  host.api.netFetch = netFetch;
  await host.signIn("linyue");
});

/** Lets the service answer so from now on; the function tells what it was asked first. */
function answer(status: number, reply: unknown = {}) {
  const bodyText = JSON.stringify(reply);
  const result = {
    ok: status < 300,
    status,
    bodyText,
    contentType: null,
    contentDisposition: null,
  };
  const noted = vi.fn(async (_: NetFetchRequest) => result);
  host.api.netFetch = noted;
  return () => noted.mock.calls[0]?.[0] as NetFetchRequest;
}

test.each<[string, () => Promise<unknown>, { body?: object; headers?: object }?]>([
  ["GET /v1/documents/browse?includeDrafts=true", () => fetchRuntimeDocsBrowsePage(" ", true)],
  [
    "GET /api/documents?q=%E5%91%A8%20%E4%BC%9A&limit=5",
    () => listDocuments({ q: "周 会", limit: 5 }),
  ],
  [
    "POST /v1/documents/by-id/a%2Fb/comments",
    () => postRuntimeDocumentComment("a/b", { body: "好", idempotencyKey: "k" }),
    { body: { body: "好" }, headers: { "Idempotency-Key": "k" } },
  ],
  [
    "GET /v1/media/document-images/i/file",
    () => fetchRuntimeDocumentImage("i", "bytes=0-9"),
    { headers: { Range: "bytes=0-9" } },
  ],
  [
    "POST /v1/chat/sessions",
    () => createChatSession({ title: "", agentId: "scout" }),
    { body: { agentId: "scout" } },
  ],
  [
    "PATCH /v1/chat/sessions/s",
    () => archiveChatSession("s", false),
    { body: { archived: false } },
  ],
  [
    "POST /v1/chat/sessions/s/memory-records/confirm",
    () => confirmMemoryRecord("s", { text: "茶" }, "k"),
    { body: { text: "茶" }, headers: { "X-Idempotency-Key": "k" } },
  ],
  ["GET /v1/events/unread-count?fresh=1", () => fetchFeedUnreadCount(true)],
  [
    "GET /v1/notifications?limit=15&unreadOnly=true&cursor=c9",
    () => fetchNotifications({ limit: 15, unreadOnly: true, cursor: "c9" }),
  ],
  ["GET /v1/agents?projectId=p", () => listRuntimeAgents({ q: " ", projectId: "p" })],
  [
    "PUT /v1/agents/scout/project-scope",
    () => replaceRuntimeAgentProjectScope("scout", ["p"]),
    { body: { projectIds: ["p"] } },
  ],
  [
    "GET /v1/agents/scout/runs?page=2&pageSize=50",
    () => listRuntimeAgentRuns("scout", { page: 2, pageSize: 50 }),
  ],
  ["GET /v1/desktop/approvals?hostId=h", () => listDesktopApprovals({ hostId: "h" })],
  [
    "POST /v1/media/public-asset-urls",
    () => resolvePublicAssetDisplayUrls([" a ", "", "a"]),
    { body: { refs: ["a"] } },
  ],
])("%s", async (line, call, { body, headers = {} } = {}) => {
  const library = { recentDocs: [], draftDocs: [], orgRootDocs: [], projects: [] };
  const asked = answer(200, { session: {}, items: [], runs: [], ...library });
  await call();
  const request = asked();
  const path = request.url.replace(/^http:\/\/localhost:\d+/, "");
  expect(`${request.method ?? "GET"} ${path}`).toBe(line);
  expect(request.body ? JSON.parse(request.body) : undefined).toEqual(body);
  expect(request.headers).toMatchObject(headers);
});

test("a file is imported as a form that names its place", async () => {
  const asked = answer(200);
  await importRuntimeDocument(new File(["x"], "plan.md"), { folderId: "f1" });
  const form = atob(asked().bodyBase64 ?? "");
  expect(form).toMatch(/name="file"; filename="plan\.md"[\s\S]*name="kind"\s+parsed-file/);
  expect(form).toMatch(/name="folderId"\s+f1/);
});

test("an ordered run tells how far it is, or why there is none", async () => {
  const order = () => triggerRuntimeAgentRun("scout", { input: "Go" }, "k");
  const run = { runId: "r", agentId: "scout", idempotencyKey: "k", state: "queued" } as const;
  const asked = answer(200, run);
  expect(isRuntimeAgentRunRetryable(await order())).toBe(true);
  expect(asked().body).toBe('{"input":"Go","chatSessionId":null}');

  answer(404);
  await expect(order()).rejects.toThrow("Runtime agent run not_found (404)");
  answer(200, { ...run, state: "lost" });
  await expect(order()).rejects.toThrow("Runtime agent run failed (502)");
});
