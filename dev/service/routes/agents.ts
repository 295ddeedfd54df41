/*
 * Reads, creates, saves, deletes and forks agents, and opens chats with them. A new agent is first
 * stored complete with defaults; then the form or the template's fields are written over it.
 * agentOf is the way in by the id in the address, shared with the routes for skills, tools and
 * schedules. Changes go straight onto the object it returns, with no step that writes it back.
 */
import { type Base, bodyOf, type Call, recordOf, refusal, requireEditor } from "../call";
import { createSession } from "../chatSessions";
import { agentReply } from "../replies/agents";
import { type Agent, type CursorWorker, completeAgent } from "../store/agents";
import { newId, select, store, timeOfChange } from "../store/store";

/** The whole form of the agent editor. */
interface SavedAgent extends Omit<Agent, "toolsConfig"> {
  /**
   * Partial, because the form may leave out the repositories, and the key flag is worked out while
   * saving.
   */
  toolsConfig: { executor: string; cursorCloud?: Partial<CursorWorker["cursorCloud"]> } | null;
  subjectUserIds: string[];
  subjectAgentIds: string[];
  avatarDicebear: { style: string; seed: string } | null;
  cursorApiKey: string | null;
}

export function serveAgents(runtime: Base, web: Base): void {
  // Must be registered before /api/agents/:id: Hono tries routes in the order of registration, and
  // the other one would take "official-templates" for an id.
  web.get("/api/agents/official-templates", (call) =>
    call.json({
      templates: templates().map((template) => {
        const { id, name, slug, description, isEnabled, createdAt, updatedAt } = template;
        return { id, name, slug, description, isEnabled, createdAt, updatedAt };
      }),
    }),
  );

  web.get("/api/agents/:id", (call) =>
    call.json({ agent: agentReply(agentOf(call), call.get("user").id) }),
  );

  web.post("/api/agents", async (call) => {
    requireEditor(call);
    // An empty name is refused here before anything is stored. saveAgent checks the name of the
    // same body again, so that check doesn't leave a half-filled agent behind.
    const agent = createAgent(call, (await bodyOf<SavedAgent>(call)).name);
    saveAgent(agent, await bodyOf<SavedAgent>(call));
    return call.json({ agent: { id: agent.id } });
  });

  web.put("/api/agents/:id", async (call) => {
    const agent = agentOf(call);
    requireEditor(call);
    saveAgent(agent, await bodyOf<SavedAgent>(call));
    return call.json({ agent: { id: agent.id } });
  });

  runtime.patch("/v1/agents/:id", async (call) => {
    const agent = agentOf(call);
    requireEditor(call);
    const { name, description, purpose, isEnabled } = await bodyOf<Agent>(call);
    // Absent and null both keep the old value here, unlike in saveAgent, where an absent
    // description becomes empty. False and empty texts are taken over, since ?? passes over just
    // null and undefined.
    agent.name = name ?? agent.name;
    agent.description = description ?? agent.description;
    agent.purpose = purpose ?? agent.purpose;
    agent.isEnabled = isEnabled ?? agent.isEnabled;
    agent.updatedAt = timeOfChange();
    return call.json({});
  });

  web.delete("/api/agents/:id", (call) => {
    const { id, isDefaultChatAgent } = agentOf(call);
    requireEditor(call);
    if (isDefaultChatAgent) throw refusal(409, "默认助手不能删除");
    store.agent.delete(id);
    return call.json({});
  });

  web.post("/api/agents/:id/fork", async (call) => {
    // Searches the templates directly, because agentOf doesn't accept one.
    const template = templates().find(({ id }) => id === call.req.param("id"));
    if (!template) throw refusal(404, "模板不存在");
    requireEditor(call);
    const { name } = await bodyOf<{ name: string }>(call);
    // A missing or blank name falls back to the template's name with a suffix, which is never
    // blank, so the name check in createAgent passes.
    const agent = createAgent(call, name?.trim() || `${template.name}（本组织）`);
    const { slug, description, purpose, systemPrompt } = template;
    // Copies the slug and the texts; the rest, such as the id and the organisation, stays as
    // createAgent set it.
    Object.assign(agent, { slug, description, purpose, systemPrompt });
    return call.json({ agent: { id: agent.id } });
  });

  web.post("/api/agents/:id/chat-sessions", (call) => {
    const agent = agentOf(call);
    const { id, title, createdAt } = createSession({
      organizationId: agent.organizationId,
      userId: call.get("user").id,
      agentId: agent.id,
    });
    return call.json({
      sessionId: id,
      agentId: agent.id,
      agentName: agent.name,
      title,
      createdAt,
    });
  });
}

/** An agent of the organisation; a template is none. */
export function agentOf(call: Call): Agent {
  return recordOf(call, store.agent, call.req.param("id"));
}

/**
 * Chosen by kind alone, without looking at the organisation, so each organisation is offered the
 * same templates.
 */
function templates(): Agent[] {
  return select(store.agent, ({ kind }) => kind === "OFFICIAL_TEMPLATE");
}

export function createAgent(call: Call, name: string | undefined): Agent {
  if (!name?.trim()) throw refusal(400, "名称不能为空");
  const agent = completeAgent({
    id: newId("agt"),
    organizationId: call.get("organization").id,
    createdAt: timeOfChange(),
    createdById: call.get("user").id,
    name,
  });
  store.agent.set(agent.id, agent);
  return agent;
}

/**
 * Of the fields that may be missing, the endpoint goes back to the default one; the others keep
 * their value, and are cleared by null.
 */
function saveAgent(agent: Agent, saved: Partial<SavedAgent>): void {
  const { subjectUserIds = [], subjectAgentIds = [], avatarDicebear, cursorApiKey } = saved;
  if (!saved.name?.trim()) throw refusal(400, "名称不能为空");
  agent.name = saved.name;
  // Three cases: a given slug is taken, null puts the agent's id in its place, and an absent one
  // keeps the old slug.
  agent.slug = saved.slug ?? (saved.slug === null ? agent.id : agent.slug);
  // From here an absent field takes the form's default and doesn't keep its value: texts become
  // empty, the welcome message and prompts null, connections and subjects empty lists, and the
  // agent is enabled. Slug, avatar and Cursor settings are the ones that survive being left out.
  agent.description = saved.description ?? "";
  agent.purpose = saved.purpose ?? "";
  agent.welcomeMessage = saved.welcomeMessage ?? null;
  agent.suggestedPrompts = saved.suggestedPrompts ?? null;
  agent.systemPrompt = saved.systemPrompt ?? "";
  agent.modelEndpointId = saved.modelEndpointId ?? null;
  agent.mcpConnectionIds = saved.mcpConnectionIds ?? [];
  agent.mcpToolAllowlists = saved.mcpToolAllowlists ?? null;
  agent.isEnabled = saved.isEnabled ?? true;
  agent.scopedToolAccess = saved.scopedToolAccess ?? false;
  agent.visibilityScope = saved.visibilityScope ?? "ORG";
  agent.subjects = [
    ...subjectUserIds.map((subjectId) => ({ subjectType: "USER" as const, subjectId })),
    ...subjectAgentIds.map((subjectId) => ({ subjectType: "AGENT" as const, subjectId })),
  ];
  // Absent keeps the avatar and null clears it. Otherwise the choice goes into the address, so
  // style "bottts" with seed "x" ends in ?seed=bottts-x, and another choice gives another address.
  if (avatarDicebear !== undefined) {
    const seed = avatarDicebear && `${avatarDicebear.style}-${avatarDicebear.seed}`;
    agent.avatarUrl = seed && `/avatars/${agent.id}.svg?seed=${encodeURIComponent(seed)}`;
  }
  saveCursorWorker(agent, saved.toolsConfig, cursorApiKey);
  agent.updatedAt = timeOfChange();
}

/** The key itself isn't kept: no call needs it, and replies only say whether there is one. */
function saveCursorWorker(
  agent: Agent,
  config: SavedAgent["toolsConfig"] | undefined,
  apiKey: string | null | undefined,
): void {
  const hadKey = agent.toolsConfig?.cursorCloud.hasCursorApiKey ?? false;
  // Absent keeps the flag as it was; null or an empty string turns it off, and other text turns it
  // on.
  const hasCursorApiKey = apiKey === undefined ? hadKey : Boolean(apiKey);
  if (config === null) agent.toolsConfig = null;
  if (config?.cursorCloud) {
    // The order matters: repos comes before the spread as a default, and the flag after it, so a
    // flag sent with the form can't replace the one worked out above.
    const cursorCloud = { repos: [], ...config.cursorCloud, hasCursorApiKey };
    agent.toolsConfig = { executor: "cursor_cloud", cursorCloud };
  } else if (agent.toolsConfig) {
    // Reached when the form brings no Cursor settings, so a key can be added or cleared by itself.
    // A null config has already removed toolsConfig, and then there is nothing to mark.
    agent.toolsConfig.cursorCloud.hasCursorApiKey = hasCursorApiKey;
  }
}
