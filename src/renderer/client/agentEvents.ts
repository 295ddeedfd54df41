import { inOrder } from "@/renderer/kit/queue";
import type { ServiceCredentials } from "./http";
import { fetchApiJson, sendJson } from "./requests";
import { servicePath } from "./servicePaths";
import { isTrue, listReader, replyRecord, strOrNull, textOf } from "./serviceRecords";

const readBindings = listReader({
  eventId: textOf,
  isPrimary: isTrue,
  title: strOrNull,
  slug: strOrNull,
});

/** An event that an agent always remembers. One of them is the primary one. */
export type AgentEventBinding = ReturnType<typeof readBindings>[number];

const bindingsPath = (agentId: string) => servicePath`/v1/agents/${agentId}/event-bindings`;

export async function listAgentEvents(
  apiBaseUrl: string,
  agentId: string,
  credentials: ServiceCredentials,
) {
  const reply = await fetchApiJson(apiBaseUrl, bindingsPath(agentId), credentials);
  return readBindings(replyRecord(reply).bindings);
}

/** Begins with the list as the service has it, and answers it as it is afterwards. */
function changeAgentEvents(
  apiBaseUrl: string,
  agentId: string,
  change: (bindings: AgentEventBinding[]) => AgentEventBinding[],
  credentials: ServiceCredentials,
) {
  return inOrder(bindingsPath(agentId), async () => {
    const before = await listAgentEvents(apiBaseUrl, agentId, credentials);
    const after = change(before);
    if (after === before) return before;
    const bindings = after.map(({ eventId, isPrimary }) => ({ eventId, isPrimary }));
    await sendJson("PUT", apiBaseUrl, bindingsPath(agentId), credentials, { bindings });
    return after;
  });
}

const isBound = (bindings: AgentEventBinding[], id: string) =>
  bindings.some(({ eventId }) => eventId === id);

const withPrimary = (bindings: AgentEventBinding[], id: string | undefined) =>
  bindings.map((binding) => ({ ...binding, isPrimary: binding.eventId === id }));

/** Has an agent remember one event more. The first one is the primary event. */
export function bindAgentEvent(
  apiBaseUrl: string,
  agentId: string,
  { id: eventId, title, slug }: { id: string; title: string; slug: string },
  credentials: ServiceCredentials,
) {
  const add = (bindings: AgentEventBinding[]) =>
    isBound(bindings, eventId)
      ? bindings
      : [...bindings, { eventId, isPrimary: bindings.length === 0, title, slug }];
  return changeAgentEvents(apiBaseUrl, agentId, add, credentials);
}

/** The first event takes the place of a primary one that goes. */
export function unbindAgentEvent(
  apiBaseUrl: string,
  agentId: string,
  eventId: string,
  credentials: ServiceCredentials,
) {
  function remove(bindings: AgentEventBinding[]) {
    if (!isBound(bindings, eventId)) return bindings;
    const others = bindings.filter((binding) => binding.eventId !== eventId);
    const hasPrimary = others.some(({ isPrimary }) => isPrimary);
    return hasPrimary ? others : withPrimary(others, others[0]?.eventId);
  }
  return changeAgentEvents(apiBaseUrl, agentId, remove, credentials);
}

export function setPrimaryAgentEvent(
  apiBaseUrl: string,
  agentId: string,
  eventId: string,
  credentials: ServiceCredentials,
) {
  const choose = (bindings: AgentEventBinding[]) =>
    isBound(bindings, eventId) ? withPrimary(bindings, eventId) : bindings;
  return changeAgentEvents(apiBaseUrl, agentId, choose, credentials);
}
