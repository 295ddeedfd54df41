import { inOrder } from "@/renderer/kit/queue";
import type { ServiceCredentials } from "./http";
import { fetchApiJson, fetchWebAuthJson, sendJson } from "./requests";
import { servicePath } from "./servicePaths";
import { recordOrNull, replyRecord, stringArray } from "./serviceRecords";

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

/** An agent that the service offers for every organisation to copy. */
export interface OfficialTemplate {
  id: string;
  name: string;
  slug: string;
  description: string;
  isEnabled: boolean;
  createdAt: string;
  updatedAt: string;
}

const agentPath = (agentId: string) => servicePath`/api/agents/${agentId}`;

/** An agent as the service sends it; null when the reply holds none. */
export async function getAgent(
  webBaseUrl: string,
  agentId: string,
  credentials: ServiceCredentials,
) {
  const path = agentPath(agentId);
  const reply = await fetchWebAuthJson<unknown>(webBaseUrl, path, credentials);
  return recordOrNull(recordOrNull(reply)?.agent);
}

export function saveAgent(
  webBaseUrl: string,
  agentId: string,
  fields: object,
  credentials: ServiceCredentials,
) {
  return sendJson("PUT", webBaseUrl, agentPath(agentId), credentials, fields);
}

export function deleteAgent(webBaseUrl: string, agentId: string, credentials: ServiceCredentials) {
  return sendJson("DELETE", webBaseUrl, agentPath(agentId), credentials);
}

/** Begins a new chat with an agent, and answers its id. */
export async function createFreshAgentChatSession(
  webBaseUrl: string,
  agentId: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/api/agents/${agentId}/chat-sessions`;
  const reply = await sendJson<unknown>("POST", webBaseUrl, path, credentials);
  const sessionId = recordOrNull(reply)?.sessionId;
  return typeof sessionId === "string" ? sessionId.trim() : "";
}

export function updateRuntimeAgentProfile(
  apiBaseUrl: string,
  agentId: string,
  change: AgentProfileChange,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/agents/${agentId}`;
  return sendJson("PATCH", apiBaseUrl, path, credentials, change);
}

/**
 * Changes one of an agent's lists. Changes to it run one after another, and each begins with what
 * the one before it has left, so that of two at once none is lost.
 */
function changeList<Name extends string>(
  name: Name,
  baseUrl: string,
  path: string,
  change: (entries: string[]) => string[],
  credentials: ServiceCredentials,
) {
  return inOrder(path, async () => {
    const reply = await fetchApiJson<Record<Name, unknown>>(baseUrl, path, credentials);
    const entries = new Set(change(stringArray(reply[name])));
    return sendJson("PUT", baseUrl, path, credentials, { [name]: [...entries] });
  });
}

/** Gives an agent one skill more. */
export function enableRuntimeAgentSkill(
  apiBaseUrl: string,
  agentId: string,
  slug: string,
  credentials: ServiceCredentials,
) {
  const add = (slugs: string[]) => [...slugs, slug];
  return changeList("slugs", apiBaseUrl, skillsPath(agentId), add, credentials);
}

export function disableRuntimeAgentSkill(
  apiBaseUrl: string,
  agentId: string,
  slug: string,
  credentials: ServiceCredentials,
) {
  const remove = (slugs: string[]) => slugs.filter((other) => other !== slug);
  return changeList("slugs", apiBaseUrl, skillsPath(agentId), remove, credentials);
}

/** Whatever changes these lists of an agent waits for its turn under their paths. */
export const skillsPath = (agentId: string) => servicePath`/v1/agents/${agentId}/skills`;
export const connectionsPath = (agentId: string) =>
  servicePath`/api/agents/${agentId}/mcp-connections`;

export async function getAgentMcpConnections(
  webBaseUrl: string,
  agentId: string,
  credentials: ServiceCredentials,
) {
  const path = connectionsPath(agentId);
  const reply = await fetchWebAuthJson<{ connectionIds: unknown }>(webBaseUrl, path, credentials);
  return stringArray(reply.connectionIds);
}

/** Lets an agent use a connection, or no longer. */
export function attachMcpConnection(
  webBaseUrl: string,
  agentId: string,
  { connectionId, attached }: { connectionId: string; attached: boolean },
  credentials: ServiceCredentials,
) {
  const change = (ids: string[]) =>
    attached ? [...ids, connectionId] : ids.filter((other) => other !== connectionId);
  return changeList("connectionIds", webBaseUrl, connectionsPath(agentId), change, credentials);
}

const projectsPath = (agentId: string) => servicePath`/v1/agents/${agentId}/project-scope`;

/** The projects whose documents an agent searches besides the shared ones. */
export async function getRuntimeAgentProjectScope(
  apiBaseUrl: string,
  agentId: string,
  credentials: ServiceCredentials,
) {
  const reply = await fetchApiJson<unknown>(apiBaseUrl, projectsPath(agentId), credentials);
  return stringArray(replyRecord(reply).projectIds);
}

export function scopeAgentToProject(
  apiBaseUrl: string,
  agentId: string,
  { projectId, searched }: { projectId: string; searched: boolean },
  credentials: ServiceCredentials,
) {
  const change = (ids: string[]) =>
    searched ? [...ids, projectId] : ids.filter((other) => other !== projectId);
  return changeList("projectIds", apiBaseUrl, projectsPath(agentId), change, credentials);
}

export async function listOfficialTemplates(webBaseUrl: string, credentials: ServiceCredentials) {
  const reply = await fetchWebAuthJson<{ templates: OfficialTemplate[] }>(
    webBaseUrl,
    "/api/agents/official-templates",
    credentials,
  );
  return reply.templates;
}

/** Makes an agent of the organisation's own from an official template. */
export function forkOfficialTemplate(
  webBaseUrl: string,
  templateId: string,
  credentials: ServiceCredentials,
) {
  return sendJson("POST", webBaseUrl, servicePath`/api/agents/${templateId}/fork`, credentials, {});
}
