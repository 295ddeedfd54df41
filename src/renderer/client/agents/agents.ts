import { getAgentBootstrap } from "../chats/agentBootstrap";
import { makeOnce } from "../orders";
import { api, web } from "../requests";
import { servicePath, withQuery } from "../servicePaths";
import {
  type FieldsOf,
  isTrue,
  madeRecord,
  readRows,
  recordOrNull,
  replyRecord,
  stringArray,
  textOf,
  trimmedText,
} from "../serviceRecords";
import { inMemberOrder } from "../session/memberScope";

/** Of the kinds of agents, the one that the editor treats apart. */
export const AgentKind = { OFFICIAL_TEMPLATE: "OFFICIAL_TEMPLATE" } as const;

/** What a member or an agent may do in an organisation. */
export const OrgRole = {
  OWNER: "OWNER",
  ADMIN: "ADMIN",
  EDITOR: "EDITOR",
  VIEWER: "VIEWER",
} as const;

interface AgentProfileChange {
  name?: string;
  description?: string;
  purpose?: string;
  isEnabled?: boolean;
}

const templateFields = {
  id: textOf,
  name: textOf,
  slug: textOf,
  description: textOf,
  isEnabled: isTrue,
  createdAt: textOf,
  updatedAt: textOf,
};

/** An agent that the service offers for every organisation to copy. */
export type OfficialTemplate = FieldsOf<typeof templateFields>;

const agentPath = (agentId: string) => servicePath`/api/agents/${agentId}`;

/** An agent as the service sends it; null when the reply holds none. */
export async function getAgent(agentId: string) {
  const path = agentPath(agentId);
  const reply = await web.get(path);
  return recordOrNull(recordOrNull(reply)?.agent);
}

const madeAgent = (reply: unknown) => madeRecord(replyRecord(reply).agent);

/** Makes an agent of the organisation, and answers its id. */
export async function createAgent(fields: { name: string }) {
  const { id } = await makeOnce({
    what: `agent ${JSON.stringify(fields)}`,
    make: async () => madeAgent(await web.post("/api/agents", fields)),
    list: async () => (await getAgentBootstrap()).quickSwitchAgents,
    isIt: ({ name }) => name === fields.name,
  });
  return id;
}

export function saveAgent(agentId: string, fields: object) {
  return web.put(agentPath(agentId), fields);
}

export function deleteAgent(agentId: string) {
  return web.delete(agentPath(agentId));
}

/** Begins a new chat with an agent, and answers its id. */
export async function createFreshAgentChatSession(agentId: string) {
  const path = servicePath`/api/agents/${agentId}/chat-sessions`;
  const reply = await web.post(path);
  return trimmedText(recordOrNull(reply)?.sessionId);
}

export function updateRuntimeAgentProfile(agentId: string, change: AgentProfileChange) {
  const path = servicePath`/v1/agents/${agentId}`;
  return api.patch(path, change);
}

/** The agent that answers in the organisation where no other one is chosen. */
export const getRuntimeDefaultAssistant = () => api.get("/v1/agents/default-assistant");

export const listRuntimeAgents = (filters: { q?: string; projectId?: string } = {}) =>
  api.get(withQuery("/v1/agents", filters));

export const getRuntimeAgent = (agentId: string) => api.get(servicePath`/v1/agents/${agentId}`);

/**
 * Puts an entry into one of an agent's lists, or takes it out. Changes to a list run one after
 * another, and each begins with what the one before it has left, so that of two at once none is lost.
 */
function changeList<Name extends string>(
  name: Name,
  base: typeof api,
  path: string,
  entry: string,
  listed: boolean,
) {
  return inMemberOrder(path, async () => {
    const reply = await base.get<Record<Name, unknown>>(path);
    const entries = new Set(stringArray(reply[name]));
    if (listed) entries.add(entry);
    else entries.delete(entry);
    return base.put(path, { [name]: [...entries] });
  });
}

/** Gives an agent one skill more. */
export function enableRuntimeAgentSkill(agentId: string, slug: string) {
  return changeList("slugs", api, skillsPath(agentId), slug, true);
}

export function disableRuntimeAgentSkill(agentId: string, slug: string) {
  return changeList("slugs", api, skillsPath(agentId), slug, false);
}

/** Whatever changes these lists of an agent waits for its turn under their paths. */
export const skillsPath = (agentId: string) => servicePath`/v1/agents/${agentId}/skills`;
export const connectionsPath = (agentId: string) =>
  servicePath`/api/agents/${agentId}/mcp-connections`;

export async function listRuntimeAgentSkills(agentId: string) {
  const reply = await api.get<{ slugs: unknown }>(skillsPath(agentId));
  return stringArray(reply.slugs);
}

const replaceList = (base: typeof api, path: string, list: Record<string, string[]>) =>
  inMemberOrder(path, () => base.put(path, list));

/** Gives an agent these skills and no others. */
export function replaceRuntimeAgentSkills(agentId: string, slugs: string[]) {
  return replaceList(api, skillsPath(agentId), { slugs });
}

export async function getAgentMcpConnections(agentId: string) {
  const path = connectionsPath(agentId);
  const reply = await web.get<{ connectionIds: unknown }>(path);
  return stringArray(reply.connectionIds);
}

/** Lets an agent use these connections and no others. */
export function putAgentMcpConnections(agentId: string, connectionIds: string[]) {
  return replaceList(web, connectionsPath(agentId), { connectionIds });
}

/** Lets an agent use a connection, or no longer. */
export function attachMcpConnection(
  agentId: string,
  { connectionId, attached }: { connectionId: string; attached: boolean },
) {
  return changeList("connectionIds", web, connectionsPath(agentId), connectionId, attached);
}

const projectsPath = (agentId: string) => servicePath`/v1/agents/${agentId}/project-scope`;

/** The projects whose documents an agent searches besides the shared ones. */
export async function getRuntimeAgentProjectScope(agentId: string) {
  const reply = await api.get(projectsPath(agentId));
  return stringArray(replyRecord(reply).projectIds);
}

/** Has an agent search the documents of these projects and no others. */
export function replaceRuntimeAgentProjectScope(agentId: string, projectIds: string[]) {
  return replaceList(api, projectsPath(agentId), { projectIds });
}

export function scopeAgentToProject(
  agentId: string,
  { projectId, searched }: { projectId: string; searched: boolean },
) {
  return changeList("projectIds", api, projectsPath(agentId), projectId, searched);
}

export async function listOfficialTemplates() {
  const reply = await web.get("/api/agents/official-templates");
  return readRows(reply, "templates", templateFields);
}

/** The organisation's agents that were made from a template: they have its slug. */
async function listForks(templateId: string) {
  const [{ quickSwitchAgents }, templates] = await Promise.all([
    getAgentBootstrap(),
    listOfficialTemplates(),
  ]);
  const template = templates.find(({ id }) => id === templateId);
  return quickSwitchAgents.filter(({ slug }) => slug === template?.slug);
}

/**
 * Makes an agent of the organisation's own from an official template, and answers its id. Without a
 * name it has that of the template.
 */
export async function forkOfficialTemplate(templateId: string, name?: string) {
  const named = name ? { name } : {};
  const { id } = await makeOnce({
    what: `agent of ${templateId}`,
    make: async () => madeAgent(await web.post(servicePath`/api/agents/${templateId}/fork`, named)),
    list: () => listForks(templateId),
    isIt: () => true,
  });
  return id;
}
