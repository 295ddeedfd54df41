import type { ServiceCredentials } from "./http";
import { fetchWebAuthJson, sendJson } from "./requests";
import { servicePath } from "./servicePaths";
import { isTrue, listReader, replyRecord, strOrNull, textOf } from "./serviceRecords";

const readPacks = listReader({
  slug: textOf,
  name: textOf,
  description: textOf,
  installed: isTrue,
  upgradable: isTrue,
  /** "local" for a pack that was adapted to the agent. */
  entryMode: textOf,
  pinnedVersion: strOrNull,
  rootPath: strOrNull,
});

/** A skill of the organisation, and how it stands with one agent. */
export type BuiltinSkillPack = ReturnType<typeof readPacks>[number];

const packsIn = (reply: unknown) => readPacks(replyRecord(reply).skillPacks);
const packsPath = (agentId: string) => servicePath`/api/agents/${agentId}/skill-packs/builtins`;

export async function listAgentBuiltinSkillPacks(
  webBaseUrl: string,
  agentId: string,
  credentials: ServiceCredentials,
) {
  return packsIn(await fetchWebAuthJson(webBaseUrl, packsPath(agentId), credentials));
}

/** Like the other changes, it answers the whole list. */
export async function installAgentBuiltinSkillPack(
  webBaseUrl: string,
  agentId: string,
  skillSlug: string,
  credentials: ServiceCredentials,
) {
  const path = packsPath(agentId);
  return packsIn(await sendJson("POST", webBaseUrl, path, credentials, { skillSlug }));
}

export async function uninstallAgentBuiltinSkillPack(
  webBaseUrl: string,
  agentId: string,
  skillSlug: string,
  credentials: ServiceCredentials,
) {
  const path = packsPath(agentId);
  return packsIn(await sendJson("DELETE", webBaseUrl, path, credentials, { skillSlug }));
}

export async function upgradeAgentBuiltinSkillPack(
  webBaseUrl: string,
  agentId: string,
  skillSlug: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/api/agents/${agentId}/skill-packs/upgrade`;
  return packsIn(await sendJson("POST", webBaseUrl, path, credentials, { skillSlug }));
}
