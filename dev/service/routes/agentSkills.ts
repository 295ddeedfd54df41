/*
 * Switches an agent's skills on and off in two separate ways. Organisation skills are entries in
 * the agent's skillSlugs, which the runtime list and the web packs both read and write, so a
 * change through one shows in the other. Directory skills are rows that belong to one agent;
 * installing one binds its documents to the agent, and removing it unbinds them. Routes that
 * change something look up the agent, then require an editor, then find the pack or skill, so
 * these checks refuse before anything has changed.
 */
import { type Base, bodyOf, type Call, refusal, requireEditor } from "../call";
import type { Agent } from "../store/agents";
import type { DirectorySkill, SkillPack } from "../store/plugins";
import { select, store } from "../store/store";
import { bindDocuments } from "./agentMemory";
import { agentOf } from "./agents";

/** An agent's skills: those installed in the organisation, and those made of its documents. */
export function serveAgentSkills(runtime: Base, web: Base): void {
  runtime.get("/v1/agents/:id/skills", (call) => call.json({ slugs: agentOf(call).skillSlugs }));

  runtime.put("/v1/agents/:id/skills", async (call) => {
    const agent = agentOf(call);
    requireEditor(call);
    const { slugs = [] } = await bodyOf<{ slugs: string[] }>(call);
    // Checks the whole list before the assignment below: one slug without a pack in the
    // organisation refuses the request and leaves the old list as it was.
    for (const slug of slugs) packOf(call, slug);
    agent.skillSlugs = slugs;
    return call.json({ slugs });
  });

  const builtins = "/api/agents/:id/skill-packs/builtins";

  web.get(builtins, (call) => call.json({ skillPacks: packsFor(agentOf(call)) }));

  web.on(["POST", "DELETE"], builtins, async (call) => {
    const agent = agentOf(call);
    const { skillSlug } = await askedPack(call);
    // Taking the slug out first serves both methods. POST appends it again, so adding a skill
    // twice leaves one entry: with [a, b], posting a gives [b, a]. DELETE of a slug the agent
    // doesn't have changes nothing.
    const others = agent.skillSlugs.filter((slug) => slug !== skillSlug);
    agent.skillSlugs = call.req.method === "POST" ? [...others, skillSlug] : others;
    return call.json({ skillPacks: packsFor(agent) });
  });

  web.post("/api/agents/:id/skill-packs/upgrade", async (call) => {
    const agent = agentOf(call);
    const pack = await askedPack(call);
    // The pack is shared by the organisation, so the new version counts for all its agents. If
    // store.skill has no such slug, the pinned version stays.
    pack.pinnedVersion = store.skill.get(pack.skillSlug)?.latestVersion ?? pack.pinnedVersion;
    pack.status = "active";
    return call.json({ skillPacks: packsFor(agent) });
  });

  const directory = "/api/agents/:id/skill-packs/directory";

  web.get(directory, (call) => call.json({ skills: directorySkills(agentOf(call)) }));

  web.post(directory, async (call) => {
    const agent = agentOf(call);
    const skill = await askedDirectorySkill(call, agent);
    const installedDocumentIds = skill.documentIds.filter(
      (id) => !agent.boundDocumentIds.includes(id),
    );
    // Binding comes before the flag, so if bindDocuments throws, the skill isn't marked as
    // installed.
    bindDocuments(agent, [...agent.boundDocumentIds, ...installedDocumentIds]);
    skill.installed = true;
    return call.json({ skills: directorySkills(agent), result: { installedDocumentIds } });
  });

  web.delete(directory, async (call) => {
    const agent = agentOf(call);
    const skill = await askedDirectorySkill(call, agent);
    const unboundDocumentIds = skill.documentIds.filter((id) =>
      agent.boundDocumentIds.includes(id),
    );
    bindDocuments(
      agent,
      agent.boundDocumentIds.filter((id) => !unboundDocumentIds.includes(id)),
    );
    skill.installed = false;
    return call.json({ skills: directorySkills(agent), result: { unboundDocumentIds } });
  });
}

function packOf(call: Call, slug: string | undefined): SkillPack {
  const [pack] = select(
    store.skillPack,
    (row) => row.organizationId === call.get("organization").id && row.skillSlug === slug,
  );
  if (!pack) throw refusal(404, "组织没有安装这个技能");
  return pack;
}

async function askedPack(call: Call): Promise<SkillPack> {
  requireEditor(call);
  return packOf(call, (await bodyOf<{ skillSlug: string }>(call)).skillSlug);
}

async function askedDirectorySkill(call: Call, agent: Agent): Promise<DirectorySkill> {
  requireEditor(call);
  const { entryDocumentId } = await bodyOf<{ entryDocumentId: string }>(call);
  const [skill] = select(
    store.directorySkill,
    (row) => row.agentId === agent.id && row.entryDocumentId === entryDocumentId,
  );
  if (!skill) throw refusal(404, "技能不存在");
  return skill;
}

function packsFor(agent: Agent) {
  const packs = select(
    store.skillPack,
    ({ organizationId }) => organizationId === agent.organizationId,
  );
  // A pack whose skill isn't in store.skill is left out, as flatMap adds nothing for an empty
  // array.
  return packs.flatMap(({ skillSlug, pinnedVersion, status, nodes }) => {
    const skill = store.skill.get(skillSlug);
    if (!skill) return [];
    const { slug, name, description, rootPath } = skill;
    return {
      slug,
      name,
      description,
      rootPath,
      pinnedVersion,
      installed: agent.skillSlugs.includes(slug),
      upgradable: status === "upgradable",
      entryMode: nodes.find(({ role }) => role === "entry")?.mode ?? "ref",
    };
  });
}

function directorySkills({ id }: Agent) {
  return select(store.directorySkill, ({ agentId }) => agentId === id).map(
    ({ entryDocumentId, name, description, installed, rootPath }) => ({
      entryDocumentId,
      name,
      description,
      installed,
      rootPath,
    }),
  );
}
