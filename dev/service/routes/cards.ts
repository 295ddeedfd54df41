/*
 * Carries out what a user decides on a card in a chat: recording an event or taking it back,
 * approving a project or an outgoing message, and adding MCP connections from a draft. Project
 * requests, messages and drafts keep their state in the store, where the GET routes look it up and
 * the decisions change it. A project request or a draft can be settled once; a later attempt gets
 * a 409. The project or the connections come into being with the approval or the commit, not
 * before.
 */
import { HTTPException } from "hono/http-exception";
import { type Base, bodyOf, type Call, recordOf, refusal, requireEditor } from "../call";
import { createEvent, createProject } from "../creations";
import type { McpConnectionDraft } from "../store/chat";
import { newId, select, store } from "../store/store";
import { sessionOf } from "./chatSessions";
import { deleteEvent } from "./events";

interface Proposal {
  title: string;
  summary: string;
  body: string;
  projectSlug: string;
  sourceAttachmentIds: string[];
}

interface Decision {
  requestId: string;
  action: "approve" | "reject";
  editedText: string;
}

interface DraftCommit {
  selectedItemIds: string[];
  placement: "SESSION_ONLY" | "BIND_AGENT" | "LIBRARY_ONLY";
}

/** The calls behind the cards with which an agent asks before it acts. */
export function serveCards(runtime: Base): void {
  runtime.post("/v1/chat/sessions/:id/timeline-events/confirm", async (call) => {
    const session = sessionOf(call);
    const { title, projectSlug, sourceAttachmentIds = [], ...texts } = await bodyOf<Proposal>(call);
    // Blanks around the title don't count, so " a " has length 1 and is refused.
    if (!title || title.trim().length < 2) throw refusal(400, "标题太短");
    const images = sourceAttachmentIds.map((id) => `![](/api/chat/attachments/${id}/file)`);
    // An unknown or absent slug finds no project, and the event is then recorded without one.
    const [project] = select(
      store.project,
      (row) => row.organizationId === session.organizationId && row.slug === projectSlug,
    );
    // The images follow the text as Markdown paragraphs. The filter drops an absent text, so a
    // text with two images makes three paragraphs, and two images alone make two with no gap in
    // front.
    const event = createEvent({
      organizationId: session.organizationId,
      title,
      summary: texts.summary ?? null,
      body: [texts.body, ...images].filter(Boolean).join("\n\n"),
      platformTypeSlug: "record-entry",
      projectId: project?.id ?? null,
      createdById: call.get("user").id,
      submittedByLabel: store.agent.get(session.agentId ?? "")?.name ?? null,
    });
    return call.json({ event: { id: event.id, path: `/events/${event.slug}` } });
  });

  runtime.post("/v1/agent-memory/retract", async (call) => {
    const { eventId } = await bodyOf<{ eventId: string }>(call);
    // The lookup comes first, so deleteEvent gets the id of an event that recordOf has found for
    // this call.
    deleteEvent(recordOf(call, store.event, eventId).id);
    return call.json({});
  });

  runtime.get("/v1/chat/project-creation-requests/:requestId/status", (call) => {
    const request = recordOf(call, store.projectRequest, call.req.param("requestId"));
    return call.json({ status: request.status, project: request.project ?? undefined });
  });

  runtime.post("/v1/chat/project-approval", async (call) => {
    const { requestId = "", action } = await bodyOf<Decision>(call);
    const request = store.projectRequest.get(requestId);
    if (request?.organizationId !== call.get("organization").id) throw refusal(404, "请求不存在。");
    if (call.get("role") === "VIEWER") throw refusal(403, "无权处理该请求。");
    // Without this stop, a second approval would create a second project. The extra flag lets the
    // caller tell this case from other refusals.
    if (request.status !== "PENDING") {
      return call.json({ error: "该请求已处理。", alreadyProcessed: true }, 409);
    }
    // Any action other than "approve" counts as a rejection.
    request.status = action === "approve" ? "APPROVED" : "REJECTED";
    if (action === "approve") {
      const { organizationId, proposedName, proposedSlug } = request;
      const { slug } = createProject(organizationId, proposedName, proposedSlug);
      // Uses the slug of the project as created, not the proposed one. It is kept on the request,
      // so the status route can give the same address later.
      request.project = { url: `/projects/${slug}/timeline`, slug };
    }
    return call.json({ action, project: request.project ?? undefined });
  });

  runtime.get("/v1/chat/outbound-approvals/:eventId/status", (call) => {
    const { status } = recordOf(call, store.outboundMessage, call.req.param("eventId"));
    return call.json({ status });
  });

  runtime.post("/v1/chat/outbound-approvals/:eventId/decide", async (call) => {
    const message = recordOf(call, store.outboundMessage, call.req.param("eventId"));
    requireEditor(call);
    const { action, editedText } = await bodyOf<Decision>(call);
    message.text = editedText ?? message.text;
    message.status = action === "approve" ? "APPROVED" : "REJECTED";
    // An event with the same id as the message repeats its approval status, so both have to change
    // together. A message without such an event is accepted.
    const event = store.event.get(message.id);
    if (event) event.approvalStatus = message.status;
    if (action === "reject") return call.json({ ok: true });
    // Delivery is simulated: a text containing "fail" is approved but reported as not delivered.
    // ok stays true, as it speaks for the decision and not for the delivery.
    const delivered = !message.text.includes("fail");
    const deliveryError = delivered ? undefined : "企业微信没有响应，消息尚未发出";
    return call.json({ ok: true, delivered, deliveryError });
  });

  const drafts = "/v1/chat/sessions/:id/mcp-connection-drafts/:batchId";

  runtime.get(drafts, (call) => {
    // Called for its refusals: the reply says that the draft can still be committed and doesn't
    // include it.
    openDraftOf(call);
    return call.json({ ok: true });
  });

  runtime.post(`${drafts}/commit`, async (call) => {
    const session = sessionOf(call);
    const draft = openDraftOf(call);
    const { selectedItemIds = [], placement } = await bodyOf<DraftCommit>(call);
    // Goes through the draft's items and not the ids sent, so unknown ids are ignored and a
    // repeated id makes one connection. An item without a probe gets an empty tool list.
    const connectionIds = draft.items
      .filter(({ itemId }) => selectedItemIds.includes(itemId))
      .map(({ label, probe }) => {
        const id = newId("mcp");
        store.mcpConnection.set(id, {
          id,
          organizationId: session.organizationId,
          label,
          enabled: true,
          isBuiltin: false,
          presetKey: null,
          hasBearer: true,
          tools: (probe?.toolNames ?? []).map((name) => ({ name, description: "" })),
        });
        return id;
      });
    const agent = store.agent.get(session.agentId ?? "");
    // The connections are stored whatever the placement; BIND_AGENT also adds them to the
    // session's agent, if there is one.
    if (placement === "BIND_AGENT" && agent) agent.mcpConnectionIds.push(...connectionIds);
    // From now on openDraftOf refuses this draft, so repeating the commit can't add the
    // connections twice.
    draft.state = "committed";
    return call.json({ ok: true, connectionIds, toolsRefreshEpoch: Date.now() });
  });
}

/** The draft, as long as it can still be taken up. */
function openDraftOf(call: Call): McpConnectionDraft {
  const draft = store.mcpConnectionDraft.get(call.req.param("batchId") ?? "");
  // A missing draft gives undefined, which equals no session id, so it is refused just like a
  // draft of another session.
  if (draft?.sessionId !== sessionOf(call).id) throw closed(404, "not_found", "连接草稿不存在");
  if (draft.state === "committed") throw closed(409, "committed", "这些连接已经添加过了");
  // Compares the times as text, which holds as long as expiresAt has the same UTC form that
  // toISOString gives.
  if (draft.expiresAt < new Date().toISOString()) throw closed(410, "expired", "连接草稿已过期");
  return draft;
}

/**
 * Brings its own response because these replies carry ok, reason and message, so the caller can
 * tell the cases apart by reason.
 */
function closed(status: 404 | 409 | 410, reason: string, message: string) {
  return new HTTPException(status, {
    res: Response.json({ ok: false, reason, message }, { status }),
  });
}
