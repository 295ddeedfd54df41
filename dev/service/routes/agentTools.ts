/*
 * Serves the outside tools of an agent: the MCP connections it uses, a probe of one connection,
 * and the repositories and models for a Cursor worker. Connection ids live on the agent, whereas a
 * probe works on a connection of the organisation and can change its tool list. The Cursor routes
 * answer with fixed lists once a key is given or on record.
 */
import { type Base, bodyOf, type Call, recordOf, refusal, requireEditor } from "../call";
import { store } from "../store/store";
import { agentOf } from "./agents";

export function serveAgentTools(web: Base): void {
  web.get("/api/agents/:id/mcp-connections", (call) =>
    call.json({ connectionIds: agentOf(call).mcpConnectionIds }),
  );

  web.put("/api/agents/:id/mcp-connections", async (call) => {
    const agent = agentOf(call);
    requireEditor(call);
    const { connectionIds = [] } = await bodyOf<{ connectionIds: string[] }>(call);
    agent.mcpConnectionIds = connectionIds;
    return call.json({ connectionIds });
  });

  web.post("/api/admin/mcp-connections/:id/probe", (call) => {
    if (call.get("role") === "VIEWER") throw refusal(403, "无权限");
    const connection = store.mcpConnection.get(call.req.param("id"));
    // An unknown id gives undefined here, which never equals the organisation's id, so missing and
    // foreign connections get the same 404.
    if (connection?.organizationId !== call.get("organization").id)
      throw refusal(404, "连接不存在");
    const { fault, comingTool } = connection;
    if (fault) return call.json({ ok: false, tools: [], error: fault });
    // Copied before comingTool is added, so this reply shows the old tools and the next probe one
    // more: toolCount 2 now, 3 then. Clearing comingTool keeps it from being added again.
    const tools = [...connection.tools];
    if (comingTool) connection.tools.push(comingTool);
    connection.comingTool = undefined;
    return call.json({ ok: true, tools, toolCount: tools.length });
  });

  web.post("/api/cursor/repositories", async (call) => {
    await requireCursorKey(call);
    const names = ["aurora", "beacon", "tide", "design-tokens"];
    return call.json({
      repositories: names.map((name) => ({ url: `https://github.com/qingyu-example/${name}` })),
    });
  });

  web.post("/api/cursor/models", async (call) => {
    await requireCursorKey(call);
    return call.json({
      models: [
        { id: "composer-1", displayName: "Composer 1", recommended: true },
        { id: "claude-sonnet", displayName: "Claude Sonnet", recommended: true },
        { id: "gpt-5-codex", displayName: "GPT-5 Codex", recommended: false },
      ],
    });
  });
}

async function requireCursorKey(call: Call): Promise<void> {
  const { agentId, apiKey } = await bodyOf<{ agentId: string; apiKey: string }>(call);
  const agent = agentId ? recordOf(call, store.agent, agentId) : undefined;
  // A key in the request is enough; without one, the flag saved on the agent decides.
  if (!apiKey && !agent?.toolsConfig?.cursorCloud.hasCursorApiKey)
    throw refusal(400, "请先填写 Cursor API Key");
}
