import { formatDesktopPagesMessage, type getDesktopPagesMessages } from "@/renderer/i18n/pages";
import type { PluginShelfItem } from "./shelfItems";
import type { OrgSkillPackDetail } from "./skillPack";

type Texts = ReturnType<typeof getDesktopPagesMessages>;

const authText = ({ authMode }: PluginShelfItem, text: Texts) =>
  authMode === "manual" ? text.pluginsAuthManual : text.pluginsAuthOauth;

const installedText = ({ installed }: PluginShelfItem, text: Texts) =>
  installed ? text.pluginInstalled : text.pluginNotInstalled;

function readinessText({ readiness }: PluginShelfItem, text: Texts) {
  if (!readiness) return null;
  return {
    not_installed: text.pluginsLocalNotInstalled,
    not_authenticated: text.pluginsLocalNotAuthenticated,
    ready: text.pluginsLocalReady,
  }[readiness];
}

/** What an item is, in a few words each. */
export function pluginThinDetailTags(item: PluginShelfItem, text: Texts) {
  const { kind, category, enabledAgentCount, hasBearer, version } = item;
  const fill = formatDesktopPagesMessage;
  const tags = {
    expert: [category],
    skill: [
      category ?? text.pluginsKindOther,
      installedText(item, text),
      enabledAgentCount !== undefined && fill(text.pluginsEnabledAgents, { n: enabledAgentCount }),
    ],
    connection: [
      authText(item, text),
      installedText(item, text),
      hasBearer === false && text.pluginAuthorize,
    ],
    local: [
      category,
      readinessText(item, text),
      version?.trim() && fill(text.pluginSkillVersion, { version: version.trim() }),
    ],
  };
  return tags[kind].filter((tag) => typeof tag === "string" && tag !== "") as string[];
}

type Facts = [label: string, value: string][];

function connectionState(item: PluginShelfItem, text: Texts) {
  if (!item.installed) return text.pluginNotInstalled;
  if (item.isSwitchedOff) return text.pluginConnectionDisabled;
  return item.hasBearer === false ? text.pluginConnectionNeedsAuth : text.pluginConnectionEnabled;
}

function connectionFacts(item: PluginShelfItem, text: Texts): Facts {
  const status = item.credential?.connectionStatus;
  const statusTexts: Record<string, string> = {
    CONNECTED: text.pluginConnectionConnected,
    ERROR: text.pluginConnectionError,
  };
  return [
    [text.pluginAuthMethod, authText(item, text)],
    [text.pluginInstalled, connectionState(item, text)],
    ...(status
      ? ([
          [text.pluginConnectionStatus, statusTexts[status] ?? text.pluginConnectionConnecting],
        ] satisfies Facts)
      : []),
  ];
}

function packFacts(pack: OrgSkillPackDetail, text: Texts): Facts {
  const { pinnedVersion, latestVersion, status, visibilityScope } = pack;
  const isUpgradable = status === "upgradable";
  const versions = isUpgradable && latestVersion ? [pinnedVersion, latestVersion] : [pinnedVersion];
  const scopes: Record<string, string> = {
    SELF: text.pluginVisibilitySelf,
    SUBJECTS: text.pluginVisibilitySubjects,
  };
  const states: Record<string, string> = {
    upgradable: text.pluginSkillStatusUpgradable,
    detached: text.pluginSkillStatusDetached,
  };
  const versionLabel = text.pluginSkillVersion.replace("{version}", "").trim();
  return [
    ...(pinnedVersion ? ([[versionLabel, versions.join(" → ")]] satisfies Facts) : []),
    [text.pluginVisibilityLabel, scopes[visibilityScope] ?? text.pluginVisibilityOrg],
    [text.pluginInstalled, states[status] ?? text.pluginSkillStatusActive],
  ];
}

/** The lines of the item's description. */
export function factsOf(
  item: PluginShelfItem,
  pack: OrgSkillPackDetail | null,
  text: Texts,
): Facts {
  if (item.kind === "connection") return connectionFacts(item, text);
  return pack ? packFacts(pack, text) : [[text.pluginInstalled, installedText(item, text)]];
}
