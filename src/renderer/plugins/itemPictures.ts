import { resolveDesktopAssetUrl } from "@/renderer/client/pictures/assets";
import { BUILTIN_AGENT_ICONS_DIR } from "@/renderer/client/pictures/builtinAgents";
import type { PluginShelfItem } from "./shelfItems";

const OFFICIAL_TEMPLATE_AVATARS: Record<string, string> = {
  "zavik-org-init-assistant": "org-init-assistant.svg",
  "platform-doc-assistant": "doc-assistant.svg",
  "cursor-cloud": "cursor.png",
  "sentry-sentinel": "sentry-sentinel.svg",
};

/** Each has an icon of its own. */
const CONNECTOR_BRANDS = new Set([
  "github",
  "sentry",
  "notion",
  "atlassian",
  "feishu",
  "langfuse",
  "wecom",
  "weixin",
  "tovrin",
  "brask",
  "amap",
  "baidu-maps",
  "tencent-maps",
  "qichacha",
  "tianyancha",
]);

const KEY_ALIASES: Record<string, string> = {
  "weixin-kelbot": "weixin",
  wechat: "weixin",
  "wechat-work": "wecom",
  wework: "wecom",
  "bra-sk": "brask",
  bra_sk: "brask",
};

/** The first that fits counts: 企业微信 is not 微信. */
const LABEL_ALIASES: [RegExp, string][] = [
  [/企业微信|wecom|wework|wechat\s*work/i, "wecom"],
  [/langfuse/i, "langfuse"],
  [/tovrin/i, "tovrin"],
  [/bra[\s_-]?sk/i, "brask"],
  [/微信|weixin|wechat/i, "weixin"],
];

/** The first that fits counts here, too: WeCom's domains lie below that of 微信. */
const DOMAINS: [domain: string, brand: string][] = [
  ["langfuse.com", "langfuse"],
  ["qyapi.weixin.qq.com", "wecom"],
  ["work.weixin.qq.com", "wecom"],
  ["weixin.qq.com", "weixin"],
  ["amap.com", "amap"],
  ["map.baidu.com", "baidu-maps"],
  ["map.qq.com", "tencent-maps"],
  ["qcc.com", "qichacha"],
  ["tianyancha.com", "tianyancha"],
];

function brandOf(text: string) {
  const key = text.trim().toLowerCase();
  const brand = KEY_ALIASES[key] ?? key;
  if (CONNECTOR_BRANDS.has(brand)) return brand;
  return LABEL_ALIASES.find(([pattern]) => pattern.test(text))?.[1];
}

/** The brand to whose service an address leads, also without its "https://". */
function brandOfAddress(text: string) {
  const address = text.includes("://") ? text : `https://${text}`;
  const host = URL.canParse(address) ? new URL(address).hostname : "";
  return DOMAINS.find(([domain]) => `.${host}`.endsWith(`.${domain}`))?.[1];
}

/** The icon of the service that a connection leads to: by its domain, its key or its name. */
export function resolveConnectorIconUrl({ presetKey, slug, avatarUrl, title }: PluginShelfItem) {
  if (avatarUrl) return avatarUrl;
  const key = presetKey || slug;
  const brand = brandOfAddress(key) ?? brandOf(key) ?? brandOf(title);
  return brand ? `${BUILTIN_AGENT_ICONS_DIR}/connector-${brand}.svg` : null;
}

/** The address of an item's own picture; null for one that has none. */
export function pictureOfItem(item: PluginShelfItem) {
  if (item.kind === "connection") return resolveDesktopAssetUrl(resolveConnectorIconUrl(item));
  if (item.kind !== "expert") return null;
  const official = OFFICIAL_TEMPLATE_AVATARS[item.slug];
  return resolveDesktopAssetUrl(
    item.avatarUrl || (official && `${BUILTIN_AGENT_ICONS_DIR}/${official}`),
  );
}
