import { api } from "../requests";
import { servicePath } from "../servicePaths";
import { isTrue, listReader, replyRecord, strOrNull, textOf } from "../serviceRecords";
import { inMemberOrder } from "../session/memberScope";

const readBindings = listReader({
  eventId: textOf,
  isPrimary: isTrue,
  title: strOrNull,
  slug: strOrNull,
});

/** An event that an agent always remembers. One of them is the primary one. */
export type AgentEventBinding = ReturnType<typeof readBindings>[number];

const bindingsPath = (agentId: string) => servicePath`/v1/agents/${agentId}/event-bindings`;

export async function listAgentEvents(agentId: string) {
  const reply = await api.get(bindingsPath(agentId));
  return readBindings(replyRecord(reply).bindings);
}

/** Begins with the list as the service has it, and answers it as it is afterwards. */
function changeAgentEvents(
  agentId: string,
  change: (bindings: AgentEventBinding[]) => AgentEventBinding[],
) {
  return inMemberOrder(bindingsPath(agentId), async () => {
    const before = await listAgentEvents(agentId);
    const after = change(before);
    if (after === before) return before;
    const bindings = after.map(({ eventId, isPrimary }) => ({ eventId, isPrimary }));
    await api.put(bindingsPath(agentId), { bindings });
    return after;
  });
}

const isBound = (bindings: AgentEventBinding[], id: string) =>
  bindings.some(({ eventId }) => eventId === id);

const withPrimary = (bindings: AgentEventBinding[], id: string | undefined) =>
  bindings.map((binding) => ({ ...binding, isPrimary: binding.eventId === id }));

/** Has an agent remember one event more. The first one is the primary event. */
export function bindAgentEvent(
  agentId: string,
  { id: eventId, title, slug }: { id: string; title: string; slug: string },
) {
  const add = (bindings: AgentEventBinding[]) =>
    isBound(bindings, eventId)
      ? bindings
      : [...bindings, { eventId, isPrimary: bindings.length === 0, title, slug }];
  return changeAgentEvents(agentId, add);
}

/** The first event takes the place of a primary one that goes. */
export function unbindAgentEvent(agentId: string, eventId: string) {
  function remove(bindings: AgentEventBinding[]) {
    if (!isBound(bindings, eventId)) return bindings;
    const others = bindings.filter((binding) => binding.eventId !== eventId);
    const hasPrimary = others.some(({ isPrimary }) => isPrimary);
    return hasPrimary ? others : withPrimary(others, others[0]?.eventId);
  }
  return changeAgentEvents(agentId, remove);
}

export function setPrimaryAgentEvent(agentId: string, eventId: string) {
  const choose = (bindings: AgentEventBinding[]) =>
    isBound(bindings, eventId) ? withPrimary(bindings, eventId) : bindings;
  return changeAgentEvents(agentId, choose);
}
