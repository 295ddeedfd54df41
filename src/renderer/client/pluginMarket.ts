import type { ServiceCredentials } from "./http";
import { fetchApiJson, sendJson } from "./requests";
import { servicePath } from "./servicePaths";

export interface MarketSkill {
  slug: string;
  name?: string;
  description?: string;
  category?: string | null;
  installed?: boolean;
}

export interface MarketConnection {
  key: string;
  label: string;
  description?: string;
  category?: string | null;
  iconUrl?: string | null;
  installed?: boolean;
  /** "oauth", or anything else for connections that are set up by hand. */
  authKind?: string;
}

/** What every organisation can add. */
export interface MarketCatalog {
  skills?: MarketSkill[];
  connections?: MarketConnection[];
}

export function fetchMarketCatalog(apiBaseUrl: string, credentials: ServiceCredentials) {
  return fetchApiJson<MarketCatalog>(apiBaseUrl, "/v1/market/catalog", credentials);
}

/** The skills that the organisation has installed, as the service sends them. */
export async function listPluginShelfSkillInstallations(
  apiBaseUrl: string,
  credentials: ServiceCredentials,
) {
  const reply = await fetchApiJson<{ packs: unknown }>(apiBaseUrl, "/v1/org/skills", credentials);
  return reply.packs;
}

const skillPath = (slug: string) => servicePath`/v1/org/skills/${slug}`;

export function installPluginShelfSkill(
  apiBaseUrl: string,
  slug: string,
  credentials: ServiceCredentials,
) {
  return sendJson("POST", apiBaseUrl, skillPath(slug), credentials, {});
}

export function uninstallPluginShelfSkill(
  apiBaseUrl: string,
  slug: string,
  credentials: ServiceCredentials,
) {
  return sendJson("DELETE", apiBaseUrl, skillPath(slug), credentials);
}

/** Adds a connection of the market, or asks anew for its authorisation: at `oauthUrl`, if any. */
export function installMcpConnectionPreset(
  apiBaseUrl: string,
  key: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/org/connections/presets/${key}`;
  return sendJson<{ oauthUrl?: string } | undefined>("POST", apiBaseUrl, path, credentials, {});
}

export function uninstallPluginShelfConnection(
  apiBaseUrl: string,
  connectionId: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/org/connections/${connectionId}`;
  return sendJson("DELETE", apiBaseUrl, path, credentials);
}
