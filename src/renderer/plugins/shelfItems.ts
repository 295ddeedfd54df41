import type { CliPluginStatus } from "@/bridge/cliPlugins";
import type { ConnectorCredential } from "@/renderer/client/connectorCredentials";

/** One entry of the organisation's shelf: what its agents have, or can be given. */
export interface PluginShelfItem {
  /** Names the entry by what it was made from: several connections of one preset share it. */
  id: string;
  kind: "skill" | "connection" | "expert" | "local";
  slug: string;
  title: string;
  description: string;
  category: string | null;
  installed: boolean;
  avatarUrl?: string | null;
  /** How many agents have the skill. */
  enabledAgentCount?: number;
  /** An agent's id, or that of the template from which it can be made. */
  templateId?: string;

  authMode?: "oauth" | "manual";
  presetKey?: string | null;
  /** Missing for what the organisation could add. */
  connectionId?: string;
  hasBearer?: boolean;
  /** Every organisation has it, and keeps it. */
  isBuiltin?: boolean;
  /** No agent can use it for now. */
  isSwitchedOff?: boolean;
  /** The account of an outside service behind the connection. */
  credential?: ConnectorCredential;

  /** What this computer has of a command-line plugin; missing until it has been looked up. */
  readiness?: CliPluginStatus["readiness"];
  version?: string | null;
}

export const WECOM = "wecom";

/** The command-line plugin that every shelf offers. */
const localWecom: PluginShelfItem = {
  id: `local:${WECOM}`,
  kind: "local",
  slug: WECOM,
  title: "企业微信",
  description: "一键安装本机企业微信 CLI 和组织 Skill，登录后即可挂到现有数字员工。",
  category: "沟通",
  installed: false,
};

const isWecomConnectionItem = ({ kind, presetKey, slug }: PluginShelfItem) =>
  kind === "connection" && (presetKey === WECOM || slug === WECOM);

/** `probes` are missing until the host has answered. */
function withReadiness(item: PluginShelfItem, probes: CliPluginStatus[] | undefined) {
  const probe = probes?.find(({ slug }) => slug === WECOM);
  return probe ? { ...item, readiness: probe.readiness, version: probe.version } : item;
}

function localItem(probes: CliPluginStatus[] | undefined): PluginShelfItem {
  const item = withReadiness(localWecom, probes);
  const readiness = item.readiness ?? (probes && "not_installed");
  return { ...item, readiness, installed: Boolean(readiness && readiness !== "not_installed") };
}

const kindOrder = ["skill", "connection", "expert"];

/** What the organisation has. A WeCom connection takes the place of its skill and its program. */
export function buildInstalledPluginItems(
  cloud: PluginShelfItem[],
  probes: CliPluginStatus[] | undefined,
) {
  const installed = cloud.filter((item) => item.installed);
  const isConnected = installed.some(isWecomConnectionItem);
  const isWecomSkill = ({ kind, slug }: PluginShelfItem) => kind === "skill" && slug === WECOM;
  const items = installed
    .filter((item) => !isConnected || !isWecomSkill(item))
    .map((item) => (isWecomConnectionItem(item) ? withReadiness(item, probes) : item))
    .sort((one, other) => kindOrder.indexOf(one.kind) - kindOrder.indexOf(other.kind));
  const local = localItem(probes);
  return !isConnected && local.installed && installed.some(isWecomSkill)
    ? [...items, local]
    : items;
}

/** What the organisation could add. */
export function buildMarketPluginItems(
  cloud: PluginShelfItem[],
  probes: CliPluginStatus[] | undefined,
) {
  const offered = cloud.filter((item) => !item.installed);
  const experts = offered.filter(({ kind }) => kind === "expert");
  const skills = offered.filter(({ kind, slug }) => kind === "skill" && slug !== WECOM);
  const connections = offered
    .filter(({ kind }) => kind === "connection")
    .filter(({ id }, index, all) => all.findIndex((other) => other.id === id) === index)
    .map((item) => (isWecomConnectionItem(item) ? withReadiness(item, probes) : item));
  const local = cloud.some(isWecomConnectionItem) ? [] : [localItem(probes)];
  return [...experts, ...skills, ...connections, ...local];
}

/** Tells two entries apart, also when they were made from the same preset. */
export const keyOfItem = ({ id, connectionId }: PluginShelfItem) => connectionId ?? id;

const isNamed = (item: PluginShelfItem, key: string) =>
  key !== "" &&
  [item.connectionId, item.presetKey, item.slug, item.id, item.id.split(":")[2]].includes(key);

/** The item that an address names. One that is installed comes before one that could be. */
export function findPluginShelfItem(
  items: PluginShelfItem[],
  kind: PluginShelfItem["kind"],
  key: string,
): PluginShelfItem | undefined {
  const named = items.filter((item) => item.kind === kind && isNamed(item, key.trim()));
  const found = named.find(({ installed }) => installed) ?? named[0];
  // A WeCom connection has taken the place of the program on this computer.
  const isTaken = !found && kind === "local" && key.trim() === WECOM;
  return isTaken ? findPluginShelfItem(items, "connection", WECOM) : found;
}

/** Ids of records say nothing to people. */
const isOpaqueRecordId = (text: string) => /^c[a-z\d]{20,}$/i.test(text);

/** The first slug that a person can read. */
export function humanPluginSlug(...slugs: (string | null | undefined)[]) {
  const written = slugs.map((slug) => slug?.trim() ?? "");
  return written.find((slug) => slug && !isOpaqueRecordId(slug)) ?? null;
}
