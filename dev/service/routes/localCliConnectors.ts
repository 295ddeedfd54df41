/*
 * Manages coding agents as ordinary agent records whose localCli field names a provider, a host
 * and a working directory. That field is what tells a connector from other agents: the list
 * filters by it and connectorOf insists on it. Changes need an editor, while the list is open to
 * whoever reaches it in the organisation. Replies go through connectorReply, which gives them one
 * shape.
 */
import type { LocalCliProvider } from "@/bridge/localCli";
import { type Base, bodyOf, type Call, recordOf, refusal, requireEditor } from "../call";
import type { Agent } from "../store/agents";
import { select, store, timeOfChange } from "../store/store";
import { createAgent } from "./agents";

interface SavedConnector {
  provider: LocalCliProvider;
  hostId: string;
  workspaceRoot: string;
  name: string;
  avatarUrl: string;
}

/** The coding agents that people have installed on their computers. */
export function serveLocalCliConnectors(web: Base): void {
  const connectors = "/api/agents/local-cli-connectors";

  web.get(connectors, (call) => {
    const { hostId } = call.req.query();
    // Without a hostId in the query, the connectors of all the organisation's computers are
    // listed.
    const found = select(
      store.agent,
      ({ organizationId, localCli }) =>
        organizationId === call.get("organization").id &&
        localCli !== null &&
        (!hostId || localCli.hostId === hostId),
    );
    return call.json({ connectors: found.map(connectorReply) });
  });

  web.post(connectors, async (call) => {
    requireEditor(call);
    const { provider, hostId, workspaceRoot, name, avatarUrl } = await bodyOf<SavedConnector>(call);
    if (!provider || !workspaceRoot) throw refusal(400, "请选择编程智能体和工作目录");
    const host = recordOf(call, store.host, hostId);
    const agent = createAgent(call, name);
    // createAgent makes a general agent; these fields then turn it into a connector. The host id
    // comes from the record just looked up, not straight from the request.
    agent.kind = "LOCAL_CLI_CONNECTOR";
    agent.localCli = { provider, workspaceRoot, hostId: host.id };
    agent.avatarUrl = avatarUrl ?? null;
    return call.json({ agent: connectorReply(agent) });
  });

  web.patch(`${connectors}/:id`, async (call) => {
    const connector = connectorOf(call);
    const { name, workspaceRoot } = await bodyOf<SavedConnector>(call);
    connector.name = name ?? connector.name;
    // An empty workspaceRoot leaves the old directory in place. The name above gives way only when
    // it is absent, so an empty name would be stored.
    if (connector.localCli && workspaceRoot) connector.localCli.workspaceRoot = workspaceRoot;
    connector.updatedAt = timeOfChange();
    return call.json({ agent: connectorReply(connector) });
  });

  web.delete(`${connectors}/:id`, (call) => {
    store.agent.delete(connectorOf(call).id);
    return call.json({});
  });
}

/**
 * Checks for an editor before looking the agent up, which spares the change and delete routes a
 * check of their own. An agent without localCli gets a 404, so these routes cannot touch other
 * kinds.
 */
function connectorOf(call: Call): Agent {
  requireEditor(call);
  const agent = recordOf(call, store.agent, call.req.param("id"));
  if (!agent.localCli) throw refusal(404, "编程智能体不存在");
  return agent;
}

/**
 * Leaves out the host id and the rest of the agent.
 */
function connectorReply({ id, name, avatarUrl, isEnabled, localCli }: Agent) {
  const { provider, workspaceRoot } = localCli ?? {};
  return { id, name, avatarUrl, isEnabled, localCli: { provider, workspaceRoot } };
}
