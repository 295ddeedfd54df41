import { api } from "./requests";
import { servicePath } from "./servicePaths";
import {
  type FieldsOf,
  isTrue,
  listReader,
  readFields,
  recordsIfAny,
  replyRecord,
  strOrNull,
  textOf,
} from "./serviceRecords";

const skillFields = {
  slug: textOf,
  name: textOf,
  description: textOf,
  category: strOrNull,
  installed: isTrue,
};

const connectionFields = {
  key: textOf,
  label: textOf,
  description: textOf,
  category: strOrNull,
  iconUrl: strOrNull,
  installed: isTrue,
  /** "oauth", or anything else for connections that are set up by hand. */
  authKind: textOf,
};

const catalogFields = {
  skills: listReader(skillFields),
  connections: listReader(connectionFields),
};

/** What every organisation can add. */
export type MarketCatalog = FieldsOf<typeof catalogFields>;

export async function fetchMarketCatalog() {
  return readFields(replyRecord(await api.get("/v1/market/catalog")), catalogFields);
}

/** Brings a skill from elsewhere into the market. */
export const importMarketSkill = (skill: object) => api.post("/v1/market/skills/import", skill);

// What administrators of the platform offer in the market.
const ADMIN_CONNECTORS_PATH = "/v1/admin/market/connectors";
export const listAdminMarketConnectors = () => api.get(ADMIN_CONNECTORS_PATH);
export const updateAdminMarketConnector = (key: string, connector: object) =>
  api.put(ADMIN_CONNECTORS_PATH + servicePath`/${key}`, connector);

/** What the organisation has installed of each skill, as the service sends it. */
export async function listPluginShelfSkillInstallations() {
  return recordsIfAny(await api.get("/v1/org/skills"), "packs");
}

const skillPath = (slug: string) => servicePath`/v1/org/skills/${slug}`;

export function installPluginShelfSkill(slug: string) {
  return api.post(skillPath(slug), {});
}

export function uninstallPluginShelfSkill(slug: string) {
  return api.delete(skillPath(slug));
}

/** Adds a connection of the market, or asks anew for its authorisation: at `oauthUrl`, if any. */
export function installMcpConnectionPreset(key: string, settings: object = {}) {
  const path = servicePath`/v1/org/connections/presets/${key}`;
  return api.post<{ oauthUrl?: string } | undefined>(path, settings);
}

export function uninstallPluginShelfConnection(connectionId: string) {
  const path = servicePath`/v1/org/connections/${connectionId}`;
  return api.delete(path);
}
