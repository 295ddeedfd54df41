/*
 * Collects in one reply what a chat shows when it opens: the welcoming agent, the default
 * assistant, and the agents used lately or free to switch to. Two further routes list the
 * organisation's model endpoints and MCP connections. Nothing is changed by these calls.
 */
import { type Base, type Call, recordOf } from "../call";
import { pageOf } from "../paging";
import { defaultAssistantOf, localCliReply, usableAgents } from "../replies/agents";
import type { Agent } from "../store/agents";
import { select, store } from "../store/store";
import { sessionOf } from "./chatSessions";

/** What a new chat needs before the first message: who answers, with what, in whose name. */
export function serveBootstrap(runtime: Base): void {
  runtime.get("/v1/agent/bootstrap", (call) => {
    const { sessionId, agentProfileId } = call.req.query();
    const organization = call.get("organization");
    const assistant = defaultAssistantOf(organization.id);
    const session = sessionId ? sessionOf(call, sessionId) : undefined;
    // An agent asked for by id comes first, then the agent of the session, then the default
    // assistant. A session without an agent, or with one that is no longer stored, therefore falls
    // back to the assistant.
    const welcoming = agentProfileId
      ? recordOf(call, store.agent, agentProfileId)
      : (store.agent.get(session?.agentId ?? "") ?? assistant);
    return call.json({
      defaultAssistantAgentId: assistant?.id,
      welcomeForAgentId: welcoming?.id,
      agentWelcome: welcome(welcoming),
      defaultAssistantWelcome: welcome(assistant),
      mcpConnectionIds: welcoming?.mcpConnectionIds ?? [],
      session: session && { sessionAgentId: session.agentId },
      recentSessionAgentRows: recentAgentIds(call).map((agentId) => ({ agentId })),
      quickSwitchAgents: usableAgents(call).map((agent) => {
        const { id, name, slug, avatarUrl, kind, visibilityScope } = agent;
        const localCli = localCliReply(agent);
        return { id, name, slug, avatarUrl, kind, visibilityScope, localCli };
      }),
      organizationName: organization.name,
    });
  });

  runtime.get("/v1/model-endpoints", (call) =>
    call.json({ endpoints: select(store.modelEndpoint, belongsTo(call)) }),
  );

  // Takes tools and organizationId out and sends the rest, so a field added to the record later
  // goes into the reply too.
  runtime.get("/v1/mcp-connections/me", (call) =>
    call.json({
      connections: select(store.mcpConnection, belongsTo(call)).map(
        ({ tools, organizationId, ...connection }) => connection,
      ),
    }),
  );
}

function belongsTo(call: Call) {
  return (row: { organizationId: string }) => row.organizationId === call.get("organization").id;
}

function welcome(agent: Agent | undefined) {
  // JSON leaves out undefined, so without an agent the whole entry is missing from the reply; null
  // texts are turned into undefined below for the same effect.
  if (!agent) return;
  const { name, welcomeMessage, suggestedPrompts } = agent;
  return {
    name,
    welcomeMessage: welcomeMessage ?? undefined,
    suggestedPrompts: suggestedPrompts ?? undefined,
  };
}

function recentAgentIds(call: Call): string[] {
  const sessions = select(
    store.chatSession,
    (session) => belongsTo(call)(session) && session.userId === call.get("user").id,
  );
  const { rows } = pageOf(sessions, (session) => session.updatedAt, sessions.length);
  // A Set keeps the first of equal ids, so an agent stands where its first session in the rows
  // does: a, b, a gives [a, b]. Sessions without an agent add nothing.
  return [...new Set(rows.flatMap(({ agentId }) => agentId ?? []))];
}
