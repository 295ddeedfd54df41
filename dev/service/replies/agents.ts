import type { Call } from "../call";
import { isOnline } from "../computers/presence";
import type { Agent } from "../store/agents";
import { select, store } from "../store/store";
import { labelOf } from "./people";

export function mayUse(agent: Agent, userId: string): boolean {
  if (agent.visibilityScope === "ORG" || agent.createdById === userId) return true;
  return (
    agent.visibilityScope === "SUBJECTS" &&
    agent.subjects.some(({ subjectId }) => subjectId === userId)
  );
}

/** The enabled agents of the organisation that the user may use, connectors included. */
export function usableAgents(call: Call): Agent[] {
  return select(
    store.agent,
    (agent) =>
      agent.organizationId === call.get("organization").id &&
      agent.isEnabled &&
      mayUse(agent, call.get("user").id),
  );
}

export function defaultAssistantOf(organizationId: string): Agent | undefined {
  return select(
    store.agent,
    (agent) => agent.organizationId === organizationId && agent.isDefaultChatAgent,
  )[0];
}

/** Where a local coding agent works, for connectors only. */
export function localCliReply({ localCli }: Agent) {
  if (!localCli) return;
  const { provider, workspaceRoot, hostId } = localCli;
  return { provider, workspaceRoot, hostOnline: isOnline(hostId) };
}

export function agentReply(agent: Agent, userId: string) {
  const { organizationId, skillSlugs, boundDocumentIds, boundEvents, projectIds, ...sent } = agent;
  const creator = store.user.get(agent.createdById ?? "");
  const count = (table: Map<string, { agentId: string }>) =>
    select(table, (row) => row.agentId === agent.id).length;
  return {
    ...sent,
    localCli: localCliReply(agent),
    canOperateByUsage: mayUse(agent, userId),
    _count: { runs: count(store.agentRun), schedules: count(store.schedule) },
    modelEndpoint: store.modelEndpoint.get(agent.modelEndpointId ?? "") ?? null,
    createdByLabel: creator ? labelOf(creator) : null,
  };
}
