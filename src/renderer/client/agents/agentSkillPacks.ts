import { web } from "../requests";
import { servicePath } from "../servicePaths";
import { isTrue, listReader, replyRecord, strOrNull, textOf } from "../serviceRecords";
import { inMemberOrder } from "../session/memberScope";
import { skillsPath } from "./agents";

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

export async function listAgentBuiltinSkillPacks(agentId: string) {
  return packsIn(await web.get(packsPath(agentId)));
}

/** Makes a call that changes which skills an agent has. It answers the whole list. */
const packChange =
  (send: typeof web.post, pathOf = packsPath) =>
  (agentId: string, skillSlug: string) =>
    inMemberOrder(skillsPath(agentId), async () =>
      packsIn(await send(pathOf(agentId), { skillSlug })),
    );

export const installAgentBuiltinSkillPack = packChange(web.post);
export const uninstallAgentBuiltinSkillPack = packChange(web.delete);
export const upgradeAgentBuiltinSkillPack = packChange(
  web.post,
  (agentId) => servicePath`/api/agents/${agentId}/skill-packs/upgrade`,
);
