import type { OfficialTemplate } from "@/renderer/client/agents/agents";
import type { McpConnection, QuickSwitchAgent } from "@/renderer/client/chats/agentBootstrap";
import type { ConnectorCredential } from "@/renderer/client/connectorCredentials";
import type { MarketCatalog } from "@/renderer/client/pluginMarket";
import { numberOrNull, type ServiceRecord, trimmedText } from "@/renderer/client/serviceRecords";
import { humanPluginSlug, type PluginShelfItem, WECOM } from "./shelfItems";

/** An agent that can be given what is on the shelf. */
export interface PluginShelfAgent {
  id: string;
  name: string;
}

/** The first of the values that is a text with something in it. */
export const firstText = (...values: unknown[]) => values.map(trimmedText).find(Boolean) ?? "";

function skillItem(
  slug: string,
  installed: boolean,
  { name, description, category, enabledAgentCount }: ServiceRecord,
): PluginShelfItem {
  return {
    id: `cloud:skill:${slug}`,
    kind: "skill",
    slug,
    title: firstText(name, slug),
    description: firstText(description),
    category: firstText(category) || null,
    installed,
    enabledAgentCount: numberOrNull(enabledAgentCount ?? null) ?? undefined,
  };
}

function skillItems(packs: ServiceRecord[], catalog: MarketCatalog) {
  const installed = packs.flatMap((pack) => {
    const slug = firstText(pack.slug, pack.skillSlug);
    return slug
      ? skillItem(slug, true, { ...pack, name: firstText(pack.name, pack.skillName) })
      : [];
  });
  const known = new Set(installed.map(({ slug }) => slug));
  const offered = catalog.skills.filter(
    ({ slug, installed }) => slug && !installed && !known.has(slug),
  );
  return [...installed, ...offered.map((skill) => skillItem(skill.slug, false, { ...skill }))];
}

function connectionItems(
  connections: McpConnection[],
  credentials: ConnectorCredential[],
  { connections: presets }: MarketCatalog,
): PluginShelfItem[] {
  function connectionItem(presetKey: string | null, own: Partial<PluginShelfItem>) {
    const preset = presets.find(({ key }) => key === presetKey);
    const key = firstText(presetKey, own.connectionId, "unknown");
    return {
      id: `cloud:connection:${key}`,
      kind: "connection" as const,
      slug: key,
      description: firstText(preset?.description),
      category: null,
      avatarUrl: firstText(preset?.iconUrl) || null,
      authMode: preset?.authKind === "oauth" ? ("oauth" as const) : ("manual" as const),
      presetKey,
      installed: true,
      ...own,
      title: firstText(own.title, key),
    };
  }

  return [
    ...connections.map(({ id, label, presetKey, ...state }) =>
      connectionItem(firstText(presetKey) || null, {
        connectionId: id,
        title: label,
        hasBearer: state.hasBearer,
        isBuiltin: state.isBuiltin,
        isSwitchedOff: state.enabled === false,
      }),
    ),
    ...credentials.map((credential) =>
      connectionItem(WECOM, {
        connectionId: credential.id,
        title: credential.label,
        authMode: "manual",
        hasBearer: credential.materials.some(({ status }) => status === "ACTIVE"),
        credential,
      }),
    ),
    ...presets
      .filter(({ key, installed }) => key && !installed)
      .map(({ key, label, category }) =>
        connectionItem(key, {
          title: label,
          category: firstText(category) || null,
          installed: false,
        }),
      ),
  ];
}

/** The template that an agent was made from: their slugs agree, or at least their names. */
function matchOfficialTemplate(agent: QuickSwitchAgent, templates: OfficialTemplate[]) {
  const agrees = (field: "slug" | "name") => (template: OfficialTemplate) =>
    firstText(agent[field]) !== "" && firstText(template[field]) === firstText(agent[field]);
  return templates.find(agrees("slug")) ?? templates.find(agrees("name"));
}

function expertItems(agents: QuickSwitchAgent[], templates: OfficialTemplate[]): PluginShelfItem[] {
  const expertItem = (id: string, slug: string | null) => ({
    id: `cloud:expert:${id}`,
    kind: "expert" as const,
    slug: slug ?? id,
    category: null,
    templateId: id,
  });
  return [
    ...agents.map((agent) => {
      const template = matchOfficialTemplate(agent, templates);
      return {
        ...expertItem(agent.id, humanPluginSlug(agent.slug, template?.slug)),
        title: firstText(agent.name, agent.id),
        description: firstText(template?.description),
        avatarUrl: firstText(agent.avatarUrl) || null,
        installed: true,
      };
    }),
    ...templates.map(({ id, slug, name, description }) => ({
      ...expertItem(id, humanPluginSlug(slug)),
      title: firstText(name, id),
      description: firstText(description),
      installed: false,
    })),
  ];
}

/** What the service has told of the shelf; a list that it has not told yet is missing. */
interface ShelfLists {
  templates?: OfficialTemplate[];
  /** What the organisation has installed of each skill. */
  packs?: ServiceRecord[];
  catalog?: MarketCatalog;
  connections?: McpConnection[];
  agents?: QuickSwitchAgent[];
  /** The organisation's bots at WeCom. */
  bots?: ConnectorCredential[];
}

/** Puts the shelf together from the lists that are there. */
export function shelfItems(lists: ShelfLists): PluginShelfItem[] {
  const {
    templates = [],
    packs = [],
    catalog = { skills: [], connections: [] },
    connections = [],
    agents = [],
    bots = [],
  } = lists;
  return [
    ...skillItems(packs, catalog),
    ...connectionItems(connections, bots, catalog),
    ...expertItems(agents, templates),
  ];
}
