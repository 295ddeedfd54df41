// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { installTestHost } from "../../../dev/testing/host";
import { installAgentBuiltinSkillPack } from "./agentSkillPacks";
import {
  attachMcpConnection,
  enableRuntimeAgentSkill,
  listOfficialTemplates,
  updateRuntimeAgentProfile,
} from "./agents";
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
  stopChatSession,
} from "./chats/chatSessions";
import {
  confirmTimelineEvent,
  fetchProjectApprovalStatus,
  retractAgentMemory,
  submitProjectApproval,
} from "./chats/confirmations";
import { abortLocalCliTurn, parseLocalCliTurnError, postLocalCliTurn } from "./chats/localCliTurns";
import { zavikConfig } from "./config";
import {
  createRuntimeDocument,
  deleteRuntimeDocument,
  fetchRuntimeDocsBrowsePage,
  fetchRuntimeDocumentBySlug,
  updateRuntimeDocument,
} from "./documents";
import {
  createEventComment,
  deleteEventComment,
  getEventCommentAgentRunStage,
  listEventComments,
  listEventMentionAgents,
  patchEventComment,
} from "./events/eventComments";
import { createEventRelation, getEventRelations } from "./events/eventRelations";
import { fetchFeedPage, getEventById, getEventBySlug, markEventRead } from "./events/events";
import type { ServiceCredentials } from "./http";
import {
  createLocalCliConnector,
  deleteLocalCliConnector,
  listLocalCliConnectors,
  updateLocalCliConnector,
} from "./localCliConnectors";
import {
  fetchNotifications,
  markAllNotificationsRead,
  markNotificationRead,
} from "./notifications";
import { fetchWebAuthBinary, fetchWebAuthForm } from "./requests";
import { desktopAuth } from "./session/auth";

// Every family of calls meets the development service here, so that the two cannot drift apart.

const host = installTestHost();
const { apiBaseUrl: api, webBaseUrl: web } = zavikConfig;
let auth: ServiceCredentials;

beforeEach(async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  await host.dev({ reset: true });
  await host.signIn("linyue");
  auth = (await desktopAuth()) as ServiceCredentials;
});

test("the feed comes in pages, and an event can be read", async () => {
  const first = await fetchFeedPage(api, { ...auth, body: { limit: 20 } });
  const cursor = first.nextCursor ?? undefined;
  const second = await fetchFeedPage(api, { ...auth, body: { cursor, limit: 20 } });
  const ids = [...first.events, ...second.events].map((event) => event.id);
  expect(first.events).toHaveLength(20);
  expect(new Set(ids).size).toBe(ids.length);
  expect(second.nextCursor).toBeNull();

  const { event } = await getEventBySlug(api, "desktop-weekly-sync", auth);
  expect(event).toMatchObject({ id: "evt01", isUnread: true, typeSlug: "meeting-record" });
  await markEventRead(api, "evt01", auth);
  expect((await getEventById(api, "evt01", auth)).event.isUnread).toBe(false);

  const filters = { unreadOnly: true } as const;
  const unread = await fetchFeedPage(api, { ...auth, body: { filters } });
  expect(unread.events.length).toBeGreaterThan(0);
  expect(unread.events.filter(({ isUnread }) => !isUnread)).toEqual([]);
});

test("an event is discussed with people and agents", async () => {
  const { agents } = await listEventMentionAgents(api, "evt02", auth);
  expect(agents).toContainEqual(expect.objectContaining({ agentId: "scout" }));
  const { comment } = await createEventComment(api, "evt02", {
    ...auth,
    body: "@[Scout](agent:scout) 请看一下",
    mentionUserIds: ["chenmo"],
    mentionAgentIds: ["scout"],
  });
  expect(await getEventCommentAgentRunStage(api, "evt02", comment.id, auth)).toEqual({
    stage: "reading",
  });

  const change = { body: "已经解决", mentionUserIds: [] };
  await patchEventComment(api, "evt02", comment.id, { ...auth, ...change });
  const { threads, commentsClosed } = await listEventComments(api, "evt02", auth);
  const mine = threads.find(({ id }) => id === comment.id);
  expect(mine).toMatchObject({ body: "已经解决", userId: "linyue", replies: [] });
  expect(commentsClosed).toBe(false);

  await deleteEventComment(api, "evt02", comment.id, auth);
  const after = await listEventComments(api, "evt02", auth);
  expect(after.threads).toHaveLength(threads.length - 1);

  const late = { ...auth, body: "还有问题", mentionUserIds: [], mentionAgentIds: [] };
  await expect(createEventComment(api, "evt27", late)).rejects.toMatchObject({
    message: "Runtime event comment conflict (409)",
    code: "conflict",
  });
});

test("an event is hung under another, once", async () => {
  const relation = { parentEventId: "evt08", relationType: "GROUPING", sortOrder: 0 };
  await createEventRelation(api, "evt03", relation, auth);
  const { children } = await getEventRelations(api, "evt08", auth);
  expect(children.map(({ peer }) => peer.id)).toContain("evt03");
  await expect(createEventRelation(api, "evt03", relation, auth)).rejects.toMatchObject({
    status: 409,
  });
});

test("a document is found, saved, kept from being overwritten and deleted", async () => {
  const root = await fetchRuntimeDocsBrowsePage(api, auth);
  if (root.mode !== "root") throw new Error("The library did not open at its front page");
  const folderId = root.projects[0]?.rootFolderId;
  expect(await fetchRuntimeDocsBrowsePage(api, { ...auth, folderId })).toMatchObject({
    mode: "folder",
    breadcrumbs: [{ id: folderId }],
  });

  const body = { title: "新文档", summary: "", folderId };
  const { document } = await createRuntimeDocument(api, { ...auth, body });
  const expectedUpdatedAt = document.updatedAt;
  const save = (text: string) =>
    updateRuntimeDocument(api, document.id, { ...auth, body: { body: text, expectedUpdatedAt } });
  const saved = await save("第一稿");
  const conflict = await save("第二稿").catch((error) => error);
  expect(conflict.status).toBe(409);
  expect(JSON.parse(conflict.bodyText).currentUpdatedAt).toBe(saved.document.updatedAt);

  const found = await fetchRuntimeDocumentBySlug(api, document.slug, auth);
  expect(found.document).toMatchObject({ body: "第一稿", isPublished: false });
  await deleteRuntimeDocument(api, document.id, auth);
  await expect(fetchRuntimeDocumentBySlug(api, document.slug, auth)).rejects.toMatchObject({
    status: 404,
  });
});

test("chat sessions are listed, opened, changed and begun", async () => {
  const { sessions } = await listChatSessions(api, auth);
  expect(sessions).toContainEqual(
    expect.objectContaining({ id: "ses10", preview: "80 条消息", executionMode: "zavik_agent" }),
  );
  expect(await listChatSessions(api, { ...auth, limit: 2 })).toMatchObject({
    sessions: [{}, {}],
    hasMore: true,
    nextCursor: expect.any(String),
  });

  await renameChatSession(api, "ses10", "访谈", auth);
  await patchChatSessionRemoteControl(api, "ses10", false, auth);
  await stopChatSession(api, "ses10", auth);
  const { session, messages, activeRunId } = await getChatSession(api, "ses10", auth);
  expect(session).toMatchObject({ title: "访谈", remoteControlEnabled: false });
  expect([messages.length, activeRunId]).toEqual([80, null]);

  await archiveChatSession(api, "ses10", auth);
  const { session: begun } = await createChatSession(api, { ...auth, agentId: "codexqingyu" });
  expect(begun).toMatchObject({ executionMode: "local_cli", cliProvider: "codex" });
  const ids = (await listChatSessions(api, auth)).sessions.map(({ id }) => id);
  expect([ids[0], ids.includes("ses10")]).toEqual([begun.id, false]);
});

test("a chat begins with its agent, models and connections", async () => {
  const bootstrap = await getAgentBootstrap(api, { ...auth, agentProfileId: "scout" });
  expect(bootstrap.welcomeForAgentId).toBe("scout");
  expect(bootstrap.mcpConnectionIds).toContain("github");
  const landing = resolveBootstrapLandingAgentId(bootstrap);
  expect(bootstrap.quickSwitchAgents.map(({ id }) => id)).toContain(landing);
  const endpoints = await listModelEndpoints(api, auth);
  expect(endpoints.filter(({ isDefault }) => isDefault)).toHaveLength(1);
  const connections = await listMcpConnections(api, auth);
  expect(connections).toContainEqual(expect.objectContaining({ id: "feed", isBuiltin: true }));
});

test("a file goes with a chat message and comes back whole", async () => {
  const formData = new FormData();
  appendChatAttachmentFormFile(formData, new File(["a,b\n1,2"], "table.csv", { type: "text/csv" }));
  const reply = await fetchWebAuthForm(web, "/api/chat/attachments", { ...auth, formData });
  const attachment = parseUploadedChatAttachment(reply);
  expect(attachment).toMatchObject({ fileName: "table.csv", mimeType: "text/csv", sizeBytes: 7 });
  const file = await fetchWebAuthBinary(web + attachment?.url, auth);
  expect(new TextDecoder().decode(file.bytes)).toBe("a,b\n1,2");
});

test("an event that an agent proposes is made once and can be taken back", async () => {
  const options = { ...auth, idempotencyKey: "key1" };
  const proposal = { title: "确认的动态", sourceAttachmentIds: [] };
  const { event } = await confirmTimelineEvent(api, "ses01", proposal, options);
  const again = await confirmTimelineEvent(api, "ses01", proposal, options);
  expect(again.event).toEqual(event);
  expect((await getEventById(api, event.id, auth)).event.publisherVia).toBe(true);
  await retractAgentMemory(api, { eventId: event.id, sessionId: "ses01" }, auth);
  await expect(getEventById(api, event.id, auth)).rejects.toMatchObject({ status: 404 });
});

test("a project that an agent asks for is decided once", async () => {
  const { messages } = await getChatSession(api, "ses07", auth);
  const cards = messages.flatMap(({ metadata }) => (metadata?.structuredCards ?? []) as object[]);
  const card = cards.find(
    (entry) => "cardType" in entry && entry.cardType === "zavik-project-approval",
  );
  const { requestId } = (card as unknown as { payload: { requestId: string } }).payload;
  expect(await fetchProjectApprovalStatus(api, requestId, auth)).toMatchObject({
    status: "PENDING",
  });
  const decision = { requestId, action: "approve", idempotencyKey: "key1" } as const;
  const reply = await submitProjectApproval(api, decision, auth);
  expect(reply?.project?.slug).toEqual(expect.any(String));
  await expect(
    submitProjectApproval(api, { ...decision, idempotencyKey: "key2" }, auth),
  ).rejects.toMatchObject({ status: 409 });
});

test.each([api, web])("feedback on an answer is taken at %s", async (base) => {
  await submitAgentChatFeedback(base, auth, { sessionId: "ses01", clientPlatform: "electron" });
  const [request] = await host.requests("/v1/feedback");
  expect(request).toMatchObject({
    status: 200,
    body: { source: "agent-chat", sessionId: "ses01", clientPlatform: "electron" },
  });
});

test("notifications are counted and marked as read", async () => {
  const { items, unreadCount } = await fetchNotifications(api, { ...auth, limit: 15 });
  expect([items.length, unreadCount]).toEqual([15, 6]);
  const unread = await fetchNotifications(api, { ...auth, unreadOnly: true });
  expect(unread.items).toHaveLength(6);
  await markNotificationRead(api, unread.items[0]?.id ?? "", auth);
  expect((await fetchNotifications(api, auth)).unreadCount).toBe(5);
  await markAllNotificationsRead(api, auth);
  expect((await fetchNotifications(api, auth)).unreadCount).toBe(0);

  await host.dev({ rules: [{ path: "/v1/notifications", status: 200, body: {} }] });
  await expect(fetchNotifications(api, auth)).rejects.toThrow("The service has sent no list.");
});

test("coding agents of a computer are added, changed and removed", async () => {
  const [known] = await listLocalCliConnectors(web, "studio", auth);
  expect(known).toMatchObject({ id: "codexqingyu", localCli: { provider: "codex" } });
  const connector = {
    provider: "claude",
    hostId: "studio",
    workspaceRoot: "/project",
    name: "Claude",
  } as const;
  const { id } = await createLocalCliConnector(web, connector, auth);
  const moved = await updateLocalCliConnector(web, id, { workspaceRoot: "/home" }, auth);
  expect(moved).toMatchObject({ name: "Claude", localCli: { workspaceRoot: "/home" } });
  await deleteLocalCliConnector(web, id, auth);
  expect(await listLocalCliConnectors(web, "studio", auth)).toHaveLength(1);
});

test("a turn for a computer that is offline is refused, and ending none does nothing", async () => {
  const refusal = await postLocalCliTurn(api, "ses08", { prompt: "fix" }, auth).catch(
    parseLocalCliTurnError,
  );
  expect(refusal).toMatchObject({ kind: "host_offline", status: 503 });
  await abortLocalCliTurn(api, "ses08", auth);
});

test("an agent gets another profile, more skills and connections", async () => {
  await updateRuntimeAgentProfile(api, "scout", { name: "Scout" }, auth);
  await Promise.all([
    attachMcpConnection(web, "scout", { connectionId: "notion", attached: true }, auth),
    enableRuntimeAgentSkill(api, "scout", "meeting-minutes", auth),
    installAgentBuiltinSkillPack(web, "scout", "brainstorming", auth),
    enableRuntimeAgentSkill(api, "scout", "release-notes", auth),
  ]);
  const { quickSwitchAgents, mcpConnectionIds } = await getAgentBootstrap(api, {
    ...auth,
    agentProfileId: "scout",
  });
  expect(quickSwitchAgents).toContainEqual(expect.objectContaining({ id: "scout", name: "Scout" }));
  expect(mcpConnectionIds).toContain("notion");
  const [change] = (await host.requests("/v1/agents/scout/skills")).slice(-1);
  const slugs = expect.arrayContaining(["meeting-minutes", "brainstorming", "release-notes"]);
  expect(change).toMatchObject({ status: 200, body: { slugs } });
  expect(await listOfficialTemplates(web, auth)).toHaveLength(3);
});
