import type { ServiceCredentials } from "./http";
import { fetchApiJson, fetchWebAuthJson, sendJson } from "./requests";
import { servicePath } from "./servicePaths";

/** Of the kinds of agents, the one that the editor treats apart. */
export const AgentKind = { OFFICIAL_TEMPLATE: "OFFICIAL_TEMPLATE" } as const;

/** What a member or an agent may do in an organisation. */
export const OrgRole = {
  OWNER: "OWNER",
  ADMIN: "ADMIN",
  EDITOR: "EDITOR",
  VIEWER: "VIEWER",
} as const;

export interface AgentProfileChange {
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

export function updateRuntimeAgentProfile(
  apiBaseUrl: string,
  agentId: string,
  change: AgentProfileChange,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/agents/${agentId}`;
  return sendJson("PATCH", apiBaseUrl, path, credentials, change);
}

/** Gives an agent one skill more. */
export async function enableRuntimeAgentSkill(
  apiBaseUrl: string,
  agentId: string,
  slug: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/agents/${agentId}/skills`;
  const { slugs } = await fetchApiJson<{ slugs: string[] }>(apiBaseUrl, path, credentials);
  const all = { slugs: [...new Set([...slugs, slug])] };
  return sendJson("PUT", apiBaseUrl, path, credentials, all);
}

export function putAgentMcpConnections(
  webBaseUrl: string,
  agentId: string,
  connectionIds: string[],
  credentials: ServiceCredentials,
) {
  const path = servicePath`/api/agents/${agentId}/mcp-connections`;
  return sendJson("PUT", webBaseUrl, path, credentials, { connectionIds });
}

export async function listOfficialTemplates(webBaseUrl: string, credentials: ServiceCredentials) {
  const reply = await fetchWebAuthJson<{ templates: OfficialTemplate[] }>(
    webBaseUrl,
    "/api/agents/official-templates",
    credentials,
  );
  return reply.templates;
}
