// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { zavikConfig } from "@/bridge/serviceAddresses";
import { installTestHost } from "../../../dev/testing/host";
import { installAgentBuiltinSkillPack } from "./agents/agentSkillPacks";
import {
  attachMcpConnection,
  enableRuntimeAgentSkill,
  forkOfficialTemplate,
  listOfficialTemplates,
  updateRuntimeAgentProfile,
} from "./agents/agents";
import {
  createLocalCliConnector,
  deleteLocalCliConnector,
  listLocalCliConnectors,
  updateLocalCliConnector,
} from "./agents/localCliConnectors";
import {
  getAgentBootstrap,
  listMcpConnections,
  listModelEndpoints,
  resolveBootstrapLandingAgentId,
} from "./chats/agentBootstrap";
import { appendChatAttachmentFormFile, parseUploadedChatAttachment } from "./chats/chatAttachments";
import { submitAgentChatFeedback } from "./chats/chatFeedback";
import {
  archiveChatSession,
  createChatSession,
  getChatSession,
  listChatSessions,
  patchChatSessionRemoteControl,
  renameChatSession,
  runIn,
  stopChatSession,
} from "./chats/chatSessions";
import {
  confirmTimelineEvent,
  fetchProjectApprovalStatus,
  retractAgentMemory,
  submitProjectApproval,
} from "./chats/confirmations";
import { abortLocalCliTurn, parseLocalCliTurnError, postLocalCliTurn } from "./chats/localCliTurns";
import {
  createRuntimeDocument,
  deleteRuntimeDocument,
  fetchRuntimeDocsBrowsePage,
  fetchRuntimeDocumentBySlug,
  updateRuntimeDocument,
} from "./documents/documents";
import {
  createEventComment,
  deleteEventComment,
  getEventCommentAgentRunStage,
  listEventComments,
  listEventMentionAgents,
  patchEventComment,
} from "./events/eventComments";
import { createEventRelation, getEventRelations } from "./events/eventRelations";
import { fetchFeedPage, getEventById, getEventBySlug, markDesktopEventRead } from "./events/events";
import {
  fetchNotifications,
  markAllNotificationsRead,
  markNotificationRead,
} from "./notifications";
import { fetchWebAuthBinary, web } from "./requests";

// Every family of calls meets the development service here, so that the two cannot drift apart.

const host = installTestHost();

beforeEach(async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  await host.dev({ reset: true });
  await host.signIn("linyue");
});

test("the feed comes in pages, and an event can be read", async () => {
  const first = await fetchFeedPage({ limit: 20 });
  const cursor = first.nextCursor ?? undefined;
  const second = await fetchFeedPage({ cursor, limit: 20 });
  const ids = [...first.events, ...second.events].map((event) => event.id);
  expect(first.events).toHaveLength(20);
  expect(new Set(ids).size).toBe(ids.length);
  expect(second.nextCursor).toBeNull();

  const { event } = await getEventBySlug("desktop-weekly-sync");
  expect(event).toMatchObject({ id: "evt01", isUnread: true, typeSlug: "meeting-record" });
  await markDesktopEventRead("evt01");
  expect((await getEventById("evt01")).event.isUnread).toBe(false);

  const filters = { unreadOnly: true } as const;
  const unread = await fetchFeedPage({ filters });
  expect(unread.events.length).toBeGreaterThan(0);
  expect(unread.events.filter(({ isUnread }) => !isUnread)).toEqual([]);
});

test("an event is discussed with people and agents", async () => {
  const agents = await listEventMentionAgents("evt02");
  expect(agents).toContainEqual(expect.objectContaining({ agentId: "scout" }));
  const { comment } = await createEventComment("evt02", {
    body: "@[Scout](agent:scout) 请看一下",
    mentionUserIds: ["chenmo"],
    mentionAgentIds: ["scout"],
  });
  expect(await getEventCommentAgentRunStage("evt02", comment.id)).toEqual({
    stage: "reading",
  });

  const change = { body: "已经解决", mentionUserIds: [] };
  await patchEventComment("evt02", comment.id, change);
  const { threads, commentsClosed } = await listEventComments("evt02");
  const mine = threads.find(({ id }) => id === comment.id);
  expect(mine).toMatchObject({ body: "已经解决", userId: "linyue", replies: [] });
  expect(commentsClosed).toBe(false);

  await deleteEventComment("evt02", comment.id);
  const after = await listEventComments("evt02");
  expect(after.threads).toHaveLength(threads.length - 1);

  await host.dev({ rules: [{ path: "/v1/events/by-id/evt02/comments", status: 200, body: {} }] });
  expect((await listEventComments("evt02")).threads).toEqual([]);

  const late = { body: "还有问题", mentionUserIds: [], mentionAgentIds: [] };
  await expect(createEventComment("evt27", late)).rejects.toMatchObject({
    message: "Runtime event comment conflict (409)",
    code: "conflict",
  });
});

test("an event is hung under another, once", async () => {
  const relation = { parentEventId: "evt08", relationType: "GROUPING", sortOrder: 0 };
  await createEventRelation("evt03", relation);
  const { children } = await getEventRelations("evt08");
  expect(children).toContain("evt03");
  await expect(createEventRelation("evt03", relation)).rejects.toMatchObject({
    status: 409,
  });
});

test("a document is found, saved, kept from being overwritten and deleted", async () => {
  const root = await fetchRuntimeDocsBrowsePage();
  if (root.mode !== "root") throw new Error("The library did not open at its front page");
  const folderId = root.projects[0]?.rootFolderId;
  expect(await fetchRuntimeDocsBrowsePage(folderId)).toMatchObject({
    mode: "folder",
    breadcrumbs: [{ id: folderId }],
  });

  const { document } = await createRuntimeDocument({ title: "新文档", summary: "", folderId });
  const expectedUpdatedAt = document.updatedAt;
  const save = (text: string) =>
    updateRuntimeDocument(document.id, { body: text, expectedUpdatedAt });
  const saved = await save("第一稿");
  const conflict = await save("第二稿").catch((error) => error);
  expect(conflict.status).toBe(409);
  expect(JSON.parse(conflict.bodyText).currentUpdatedAt).toBe(saved.document.updatedAt);

  const found = await fetchRuntimeDocumentBySlug(document.slug);
  expect(found.document).toMatchObject({ body: "第一稿", isPublished: false });
  await deleteRuntimeDocument(document.id);
  await expect(fetchRuntimeDocumentBySlug(document.slug)).rejects.toMatchObject({
    status: 404,
  });
});

test("chat sessions are listed, opened, changed and begun", async () => {
  const { sessions } = await listChatSessions();
  expect(sessions).toContainEqual(
    expect.objectContaining({ id: "ses10", preview: "80 条消息", executionMode: "zavik_agent" }),
  );
  expect(await listChatSessions({ limit: 2 })).toMatchObject({
    sessions: [{}, {}],
    hasMore: true,
    nextCursor: expect.any(String),
  });

  await renameChatSession("ses10", "访谈");
  await patchChatSessionRemoteControl("ses10", false);
  await stopChatSession("ses10");
  const { session, messages, activeRunId } = await getChatSession("ses10");
  expect(session).toMatchObject({ title: "访谈", remoteControlEnabled: false });
  expect([messages.length, activeRunId]).toEqual([80, null]);

  await archiveChatSession("ses10");
  const { session: begun } = await createChatSession({ agentId: "codexqingyu" });
  expect(begun).toMatchObject({ executionMode: "local_cli", cliProvider: "codex" });
  const ids = (await listChatSessions()).sessions.map(({ id }) => id);
  expect([ids[0], ids.includes("ses10")]).toEqual([begun.id, false]);
});

test("a chat begins with its agent, models and connections", async () => {
  const bootstrap = await getAgentBootstrap({ agentProfileId: "scout" });
  expect(bootstrap.welcomeForAgentId).toBe("scout");
  expect(bootstrap.mcpConnectionIds).toContain("github");
  const landing = resolveBootstrapLandingAgentId(bootstrap);
  expect(bootstrap.quickSwitchAgents.map(({ id }) => id)).toContain(landing);
  const endpoints = await listModelEndpoints();
  expect(endpoints.filter(({ isDefault }) => isDefault)).toHaveLength(1);
  const connections = await listMcpConnections();
  expect(connections).toContainEqual(expect.objectContaining({ id: "feed", isBuiltin: true }));
});

test("a file goes with a chat message and comes back whole", async () => {
  const formData = new FormData();
  appendChatAttachmentFormFile(formData, new File(["a,b\n1,2"], "table.csv", { type: "text/csv" }));
  const reply = await web.postForm("/api/chat/attachments", formData);
  const attachment = parseUploadedChatAttachment(reply);
  expect(attachment).toMatchObject({ fileName: "table.csv", mimeType: "text/csv", sizeBytes: 7 });
  const file = await fetchWebAuthBinary(zavikConfig.webBaseUrl + attachment?.url);
  expect(new TextDecoder().decode(file.bytes)).toBe("a,b\n1,2");
});

test("an event that an agent proposes is made once and can be taken back", async () => {
  const proposal = { title: "确认的动态", sourceAttachmentIds: [] };
  const { event } = await confirmTimelineEvent("ses01", proposal, "key1");
  const again = await confirmTimelineEvent("ses01", proposal, "key1");
  expect(again.event).toEqual(event);
  expect((await getEventById(event.id)).event.publisherAgentLabel).toBe("默认助手");
  await retractAgentMemory({ eventId: event.id, sessionId: "ses01" });
  await expect(getEventById(event.id)).rejects.toMatchObject({ status: 404 });
});

test("a project that an agent asks for is decided once", async () => {
  const { messages } = await getChatSession("ses07");
  const cards = messages.flatMap(({ metadata }) => (metadata?.structuredCards ?? []) as object[]);
  const card = cards.find(
    (entry) => "cardType" in entry && entry.cardType === "zavik-project-approval",
  );
  const { requestId } = (card as unknown as { payload: { requestId: string } }).payload;
  expect(await fetchProjectApprovalStatus(requestId)).toMatchObject({
    status: "PENDING",
  });
  const decision = { requestId, action: "approve", idempotencyKey: "key1" } as const;
  const reply = await submitProjectApproval(decision);
  expect(reply?.project?.slug).toEqual(expect.any(String));
  await expect(
    submitProjectApproval({ ...decision, idempotencyKey: "key2" }),
  ).rejects.toMatchObject({ status: 409 });
});

test("feedback on an answer is taken", async () => {
  await submitAgentChatFeedback({ sessionId: "ses01", clientPlatform: "electron" });
  const [request] = await host.requests("/v1/feedback");
  expect(request).toMatchObject({
    base: "W",
    status: 200,
    body: { source: "agent-chat", sessionId: "ses01", clientPlatform: "electron" },
  });
});

test("notifications are counted and marked as read", async () => {
  const { items, unreadCount } = await fetchNotifications({ limit: 15 });
  expect([items.length, unreadCount]).toEqual([15, 6]);
  const unread = items.filter(({ readAt }) => !readAt);
  expect(unread).toHaveLength(6);
  await markNotificationRead(unread[0]?.id ?? "");
  expect((await fetchNotifications()).unreadCount).toBe(5);
  await markAllNotificationsRead();
  expect((await fetchNotifications()).unreadCount).toBe(0);

  await host.dev({ rules: [{ path: "/v1/notifications", status: 200, body: {} }] });
  await expect(fetchNotifications()).rejects.toThrow("The service has sent no list.");
});

test("coding agents of a computer are added, changed and removed", async () => {
  const [known] = await listLocalCliConnectors("studio");
  expect(known).toMatchObject({ id: "codexqingyu", localCli: { provider: "codex" } });
  const connector = {
    provider: "claude",
    hostId: "studio",
    workspaceRoot: "/project",
    name: "Claude",
  } as const;
  const { id } = await createLocalCliConnector(connector);
  const moved = await updateLocalCliConnector(id, { workspaceRoot: "/home" });
  expect(moved).toMatchObject({ name: "Claude", localCli: { workspaceRoot: "/home" } });
  await deleteLocalCliConnector(id);
  expect(await listLocalCliConnectors("studio")).toHaveLength(1);
});

test("a turn for a computer that is offline is refused, and ending none does nothing", async () => {
  const refusal = await postLocalCliTurn("ses08", { prompt: "fix" }).catch(parseLocalCliTurnError);
  expect(refusal).toMatchObject({ kind: "host_offline", status: 503 });
  await abortLocalCliTurn("ses08");
});

test("an agent gets another profile, more skills and connections", async () => {
  await updateRuntimeAgentProfile("scout", { name: "Scout" });
  await Promise.all([
    attachMcpConnection("scout", { connectionId: "notion", attached: true }),
    enableRuntimeAgentSkill("scout", "meeting-minutes"),
    installAgentBuiltinSkillPack("scout", "brainstorming"),
    enableRuntimeAgentSkill("scout", "release-notes"),
  ]);
  const { quickSwitchAgents, mcpConnectionIds } = await getAgentBootstrap({
    agentProfileId: "scout",
  });
  expect(quickSwitchAgents).toContainEqual(expect.objectContaining({ id: "scout", name: "Scout" }));
  expect(mcpConnectionIds).toContain("notion");
  const [change] = (await host.requests("/v1/agents/scout/skills")).slice(-1);
  const slugs = expect.arrayContaining(["meeting-minutes", "brainstorming", "release-notes"]);
  expect(change).toMatchObject({ status: 200, body: { slugs } });
  expect(await listOfficialTemplates()).toHaveLength(3);
});

test("a new agent is found although the service does not name it", async () => {
  const path = "/api/agents/tplpm/fork";
  await host.dev({ rules: [{ path, status: 200, body: {}, done: true }] });
  const id = await forkOfficialTemplate("tplpm");
  const { quickSwitchAgents } = await getAgentBootstrap();
  expect(quickSwitchAgents).toContainEqual(expect.objectContaining({ id, slug: "tplpm" }));
  expect(await host.requests(path)).toHaveLength(1);
});

test("a strange connection costs only itself, and what is not said of one is no no", async () => {
  const body = { connections: [null, { id: "c", label: "C" }] };
  await host.dev({ rules: [{ path: "/v1/mcp-connections/me", status: 200, body }] });
  const [connection, ...others] = await listMcpConnections();
  expect(others).toEqual([]);
  expect(connection).toMatchObject({ id: "c", enabled: undefined, hasBearer: undefined });
});

test("a message without an id is known by its place, and an answer is being written though no run is named", async () => {
  const answer = { id: "answer", role: "assistant", streamStatus: "streaming" };
  const body = { session: { id: "s" }, messages: [{ role: "user" }, answer] };
  await host.dev({ rules: [{ path: "/v1/chat/sessions/s", status: 200, body }] });
  const session = await getChatSession("s");
  expect(session.messages).toEqual([{ id: "message-0", role: "user" }, answer]);
  expect(runIn(session)).toBe("answer");
});
