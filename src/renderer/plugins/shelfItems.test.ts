import { expect, test } from "vitest";
import type { CliPluginStatus } from "@/bridge/cliPlugins";
import { resolveConnectorIconUrl } from "./itemPictures";
import { resolvePluginThinPrimary } from "./shelfActions";
import {
  buildInstalledPluginItems,
  buildMarketPluginItems,
  findPluginShelfItem,
  humanPluginSlug,
  type PluginShelfItem,
} from "./shelfItems";

const item = (id: string, installed = true, more: Partial<PluginShelfItem> = {}) => {
  const [, kind, slug = ""] = id.split(":") as [string, PluginShelfItem["kind"], string];
  const about = { title: slug, description: "", category: null };
  return { id, kind, slug, installed, ...about, ...more };
};
const skill = item("cloud:skill:wecom");
const bot = (connectionId: string) =>
  item("cloud:connection:wecom", true, { presetKey: "wecom", connectionId });
const offered = item("cloud:connection:wecom", false, { presetKey: "wecom" });
const probe = (readiness: CliPluginStatus["readiness"]) => [
  { slug: "wecom", version: "1.2", readiness },
];

// A connection stands for all of WeCom; the program on this computer only until there is one.
test.each<[string, PluginShelfItem[], CliPluginStatus[] | undefined, string, string]>([
  ["nothing is known yet", [], undefined, "", "local:wecom "],
  ["nothing is installed", [], [], "", "local:wecom not_installed"],
  [
    "the program and its skill",
    [skill],
    probe("ready"),
    "cloud:skill:wecom ,local:wecom ready",
    "local:wecom ready",
  ],
  [
    "two bots",
    [skill, bot("b1"), bot("b2")],
    probe("ready"),
    "cloud:connection:wecom ready,cloud:connection:wecom ready",
    "",
  ],
  [
    "the market offers the connection",
    [offered, offered],
    probe("not_authenticated"),
    "",
    "cloud:connection:wecom not_authenticated",
  ],
])("WeCom on the shelf: %s", (_case, cloud, probes, installed, market) => {
  const print = (items: PluginShelfItem[]) =>
    items.map(({ id, readiness = "" }) => `${id} ${readiness}`).join();
  expect(print(buildInstalledPluginItems(cloud, probes))).toBe(installed);
  expect(print(buildMarketPluginItems(cloud, probes))).toBe(market);
});

test("an address finds its item by any of its names, the installed one first", () => {
  const second = bot("b2");
  const items = [bot("b1"), second, offered];
  expect(findPluginShelfItem(items, "connection", " b2 ")).toBe(second);
  expect(findPluginShelfItem(items, "connection", "wecom")).toBe(items[0]);
  expect(findPluginShelfItem(items, "local", "wecom")).toBe(items[0]);
  expect(findPluginShelfItem(items, "skill", "wecom")).toBeUndefined();
  expect(findPluginShelfItem(items, "connection", " ")).toBeUndefined();
  expect(humanPluginSlug(`c${"a1".repeat(12)}`, " scout ")).toBe("scout");
});

test("each item has one next step", () => {
  const step = (id: string, installed: boolean, more?: Partial<PluginShelfItem>) =>
    resolvePluginThinPrimary(item(id, installed, more));
  const oauth = { authMode: "oauth" as const };
  expect([
    step("local:local:wecom", false),
    step("local:local:wecom", true, { readiness: "not_authenticated" }),
    step("cloud:connection:github", true, { ...oauth, hasBearer: false }),
    step("cloud:connection:github", true, { ...oauth, hasBearer: true }),
    step("cloud:connection:amap", false, { authMode: "manual" }),
  ]).toEqual([null, "auth-wecom", "authorize-connection", null, "complete-on-web"]);
});

test.each([
  ["WeWork", "", "wecom"],
  ["wechat", "", "weixin"],
  ["bot-7", "企业微信客服", "wecom"],
  ["bot-7", "微信客服", "weixin"],
  ["mcp.amap.com", "", "amap"],
  ["open.work.weixin.qq.com", "", "wecom"],
])("the connection %s (%s) has the icon of %s", (slug, title, brand) => {
  const connection = { ...item(`cloud:connection:${slug}`), title };
  expect(resolveConnectorIconUrl(connection)).toContain(`connector-${brand}.svg`);
});
