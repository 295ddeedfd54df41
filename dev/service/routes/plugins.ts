/*
 * Installs and removes an organisation's skills and connections, and shows the market with what is
 * already installed. A skill becomes a pack that points to it by slug; a preset becomes a
 * connection that points back by key. Agents refer to both by slug or id, so removal must also
 * clear their lists. A connection that needs OAuth starts without a credential and waits until its
 * page calls grantCredential.
 */
import { type Base, type Call, recordOf, refusal, requireEditor } from "../call";
import type { SkillPack } from "../store/plugins";
import { newId, select, store } from "../store/store";

/** What an organisation has installed, and what the market offers. */
export function servePlugins(runtime: Base): void {
  runtime.get("/v1/org/skills", (call) => call.json({ packs: packsOf(call).map(packReply) }));

  runtime.post("/v1/org/skills/:slug", (call) => {
    requireEditor(call);
    const skill = store.skill.get(call.req.param("slug"));
    if (!skill) throw refusal(404, "技能不存在");
    // Installing a skill twice leaves the first pack as it is, with the version pinned at that
    // time, and still succeeds.
    if (!packsOf(call).some(({ skillSlug }) => skillSlug === skill.slug)) {
      const id = newId("pack");
      store.skillPack.set(id, {
        id,
        organizationId: call.get("organization").id,
        skillSlug: skill.slug,
        pinnedVersion: skill.latestVersion,
        status: "active",
        visibilityScope: "ORG",
        nodes: [{ id: `${id}n`, path: "SKILL.md", role: "entry", mode: "ref" }],
      });
    }
    return call.json({});
  });

  runtime.delete("/v1/org/skills/:slug", (call) => {
    requireEditor(call);
    const slug = call.req.param("slug");
    for (const pack of packsOf(call)) {
      if (pack.skillSlug === slug) store.skillPack.delete(pack.id);
    }
    // Agents hold slugs, not packs, so without this step they would go on listing a skill that the
    // organisation has removed.
    for (const agent of agentsOf(call)) {
      agent.skillSlugs = agent.skillSlugs.filter((installed) => installed !== slug);
    }
    return call.json({});
  });

  runtime.get("/v1/market/catalog", (call) => {
    const organizationId = call.get("organization").id;
    const installedSkills = packsOf(call).map(({ skillSlug }) => skillSlug);
    const installedPresets = connectionsOf(call).map(({ presetKey }) => presetKey);
    // A preset without onlyFor is offered to everybody, and one with it to that organisation
    // alone.
    const presets = select(
      store.connectionPreset,
      ({ onlyFor }) => !onlyFor || onlyFor === organizationId,
    );
    // The ids and onlyFor are taken out of the entries. A connection that still waits for its
    // credential already counts as installed.
    return call.json({
      skills: [...store.skill.values()].map(({ id, ...skill }) => ({
        ...skill,
        installed: installedSkills.includes(skill.slug),
      })),
      connections: presets.map(({ id, onlyFor, ...preset }) => ({
        ...preset,
        installed: installedPresets.includes(preset.key),
      })),
    });
  });

  runtime.post("/v1/org/connections/presets/:key", (call) => {
    requireEditor(call);
    const preset = store.connectionPreset.get(call.req.param("key"));
    if (!preset) throw refusal(404, "连接不存在");
    const needsCredential = preset.authKind === "oauth";
    // Asking again while a connection of this preset still lacks its credential reuses that
    // connection and just returns the OAuth address once more. Connections that have a credential
    // do not count, so a preset can be connected a second time.
    const waiting = connectionsOf(call).some(
      ({ presetKey, hasBearer }) => presetKey === preset.key && !hasBearer,
    );
    if (!waiting) {
      const id = newId("mcp");
      // Presets that need no OAuth are complete from the start, so hasBearer is true for them at
      // once.
      store.mcpConnection.set(id, {
        id,
        organizationId: call.get("organization").id,
        label: preset.label,
        enabled: true,
        isBuiltin: false,
        presetKey: preset.key,
        hasBearer: !needsCredential,
        tools: [{ name: "search", description: `在${preset.label}里搜索` }],
      });
    }
    return call.json(needsCredential ? { oauthUrl: `/oauth/${preset.key}` } : {});
  });

  runtime.delete("/v1/org/connections/:id", (call) => {
    requireEditor(call);
    const id = call.req.param("id");
    // The id may name a stored credential or a connection. Credentials are tried first, and a
    // match in the caller's organisation ends the call before any agent is touched.
    const credential = store.connectorCredential.get(id);
    if (credential?.organizationId === call.get("organization").id) {
      store.connectorCredential.delete(id);
      return call.json({});
    }
    store.mcpConnection.delete(recordOf(call, store.mcpConnection, id).id);
    // Agents keep connection ids of their own, which would otherwise point to a record that is
    // gone.
    for (const agent of agentsOf(call)) {
      agent.mcpConnectionIds = agent.mcpConnectionIds.filter((connected) => connected !== id);
    }
    return call.json({});
  });
}

/** The web page of a preset, once opened, gives the connections that wait for it a credential. */
export function grantCredential(presetKey: string): void {
  for (const connection of store.mcpConnection.values()) {
    if (connection.presetKey === presetKey) connection.hasBearer = true;
  }
}

function packsOf(call: Call): SkillPack[] {
  return select(store.skillPack, (row) => row.organizationId === call.get("organization").id);
}

function connectionsOf(call: Call) {
  return select(store.mcpConnection, (row) => row.organizationId === call.get("organization").id);
}

function agentsOf(call: Call) {
  return select(store.agent, (row) => row.organizationId === call.get("organization").id);
}

/**
 * Joins a pack with its skill. The pack's id goes out as installationId and the organisation's id
 * is left out. If the skill is missing, its name and details are undefined and vanish from the
 * JSON.
 */
function packReply({ id, organizationId, ...pack }: SkillPack) {
  const { name, description, category, latestVersion } = store.skill.get(pack.skillSlug) ?? {};
  return {
    installationId: id,
    ...pack,
    skillName: name,
    description,
    category,
    latestVersion,
    enabledAgentCount: select(
      store.agent,
      (agent) =>
        agent.organizationId === organizationId && agent.skillSlugs.includes(pack.skillSlug),
    ).length,
  };
}
