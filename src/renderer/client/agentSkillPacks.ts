import { inOrder } from "@/renderer/kit/queue";
import { skillsPath } from "./agents";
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

/** Makes a call that changes which skills an agent has. It answers the whole list. */
const packChange =
  (method: "POST" | "DELETE", pathOf = packsPath) =>
  (webBaseUrl: string, agentId: string, skillSlug: string, credentials: ServiceCredentials) =>
    inOrder(skillsPath(agentId), async () =>
      packsIn(await sendJson(method, webBaseUrl, pathOf(agentId), credentials, { skillSlug })),
    );

export const installAgentBuiltinSkillPack = packChange("POST");
export const uninstallAgentBuiltinSkillPack = packChange("DELETE");
export const upgradeAgentBuiltinSkillPack = packChange(
  "POST",
  (agentId) => servicePath`/api/agents/${agentId}/skill-packs/upgrade`,
);
