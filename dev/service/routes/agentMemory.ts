import { type Base, bodyOf, refusal, requireEditor } from "../call";
import type { Agent } from "../store/agents";
import { select, store } from "../store/store";
import { agentOf } from "./agents";

/** What an agent always has at hand: documents, events and projects bound to it. */
export function serveAgentMemory(runtime: Base, web: Base): void {
  web.get("/api/agents/:id/authored-drafts", (call) => {
    const agent = agentOf(call);
    const drafts = select(
      store.document,
      (document) => document.authorAgentId === agent.id && !document.isPublished,
    );
    return call.json({
      drafts: drafts.map(({ id, title, slug, updatedAt }) => {
        const isBound = agent.boundDocumentIds.includes(id);
        return { documentId: id, title, slug, updatedAt, isBound };
      }),
    });
  });

  const documents = "/v1/agents/:id/document-bindings";

  runtime.get(documents, (call) => {
    const { boundDocumentIds, maxBindings } = agentOf(call);
    const bindings = boundDocumentIds.flatMap((documentId) => {
      const document = store.document.get(documentId);
      if (!document) return [];
      const { title, slug, isPublished } = document;
      return { documentId, title, slug, isPublished };
    });
    return call.json({ bindings, maxBindings });
  });

  runtime.put(documents, async (call) => {
    const agent = agentOf(call);
    requireEditor(call);
    const { documentIds = [] } = await bodyOf<{ documentIds: string[] }>(call);
    bindDocuments(agent, documentIds);
    return call.json({ documentIds });
  });

  const proposals = "/v1/agents/:id/document-binding-requests";

  runtime.get(proposals, (call) => {
    const { id } = agentOf(call);
    const { status } = call.req.query();
    const requests = select(
      store.bindingProposal,
      (proposal) => proposal.agentId === id && (!status || proposal.status === status),
    );
    return call.json({
      requests: requests.map((proposal) => ({
        requestId: proposal.id,
        documentId: proposal.documentId,
        title: store.document.get(proposal.documentId)?.title ?? "",
      })),
    });
  });

  runtime.post(proposals, async (call) => {
    const agent = agentOf(call);
    requireEditor(call);
    const { requestId = "", action } = await bodyOf<{ requestId: string; action: string }>(call);
    const proposal = store.bindingProposal.get(requestId);
    if (proposal?.agentId !== agent.id) throw refusal(404, "请求不存在");
    if (action === "approve") {
      bindDocuments(agent, [...agent.boundDocumentIds, proposal.documentId]);
    }
    proposal.status = action === "approve" ? "APPROVED" : "REJECTED";
    return call.json({ status: proposal.status });
  });

  const events = "/v1/agents/:id/event-bindings";

  runtime.get(events, (call) =>
    call.json({
      bindings: agentOf(call).boundEvents.flatMap((binding) => {
        const event = store.event.get(binding.eventId);
        return event ? { ...binding, title: event.title, slug: event.slug } : [];
      }),
    }),
  );

  runtime.put(events, async (call) => {
    const agent = agentOf(call);
    requireEditor(call);
    const { bindings = [] } = await bodyOf<{ bindings: Agent["boundEvents"] }>(call);
    agent.boundEvents = bindings.map(({ eventId, isPrimary }) => ({ eventId, isPrimary }));
    return call.json({ bindings: agent.boundEvents });
  });

  const scope = "/v1/agents/:id/project-scope";

  runtime.get(scope, (call) => call.json({ projectIds: agentOf(call).projectIds }));

  runtime.put(scope, async (call) => {
    const agent = agentOf(call);
    requireEditor(call);
    const { projectIds = [] } = await bodyOf<{ projectIds: string[] }>(call);
    agent.projectIds = projectIds.filter((id) => store.project.has(id));
    return call.json({ projectIds: agent.projectIds });
  });
}

export function bindDocuments(agent: Agent, documentIds: string[]): void {
  if (documentIds.length > agent.maxBindings) {
    throw refusal(400, `最多绑定 ${agent.maxBindings} 篇文档`);
  }
  agent.boundDocumentIds = [...new Set(documentIds)];
}
