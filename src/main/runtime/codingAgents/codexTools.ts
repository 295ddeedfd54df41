import { setTimeout as wait } from "node:timers/promises";
import { type JsonObject, objectOf, textOf } from "../json";

/** Asks Codex something; fails when it refuses. */
type AskCodex = (method: string, params: JsonObject) => Promise<JsonObject>;

/** The MCP servers that come with each plugin, by its id, as Codex last told. They have no settings yet. */
const pluginServers = new Map<string, JsonObject>();

/** When Codex has told of all plugins that there are for a folder; `NEVER` where it could not. */
const learnedAt = new Map<string, number>();
const NEVER = Number.NEGATIVE_INFINITY;

/** For so long it is not asked again. */
const FRESH_MS = 60_000;

/**
 * Codex asks ChatGPT for them each time, and behind some proxies it waits half a minute for an answer.
 * Turns in a folder do so, too, until it has come once. Later ones go on with what is known.
 */
const FIRST_PATIENCE_MS = 60_000;
const PATIENCE_MS = 3000;

const listOf = (value: unknown): JsonObject[] => (Array.isArray(value) ? value.map(objectOf) : []);

async function learnPluginServers(ask: AskCodex, cwd: string): Promise<void> {
  if (performance.now() - (learnedAt.get(cwd) ?? NEVER) < FRESH_MS) return;

  async function read(marketplace: JsonObject, { id, name, remotePluginId }: JsonObject) {
    const { plugin } = await ask("plugin/read", {
      marketplacePath: marketplace.path,
      remoteMarketplaceName: marketplace.path ? null : marketplace.name,
      pluginName: remotePluginId ?? name,
    });
    const { mcpServers } = objectOf(plugin);
    const names = Array.isArray(mcpServers) ? mcpServers.map(textOf) : [];
    pluginServers.set(textOf(id), Object.fromEntries(names.map((each) => [each, {}])));
  }

  const { marketplaces } = await ask("plugin/installed", { cwds: [cwd] });
  const reading = listOf(marketplaces).flatMap((marketplace) =>
    listOf(marketplace.plugins).map((plugin) => read(marketplace, plugin)),
  );
  const outcomes = await Promise.allSettled(reading);
  if (outcomes.every(({ status }) => status === "fulfilled")) learnedAt.set(cwd, performance.now());
}

const PROMPT = { default_tools_approval_mode: "prompt" };

const forEachOf = (group: unknown, settings: (one: JsonObject) => JsonObject): JsonObject =>
  Object.fromEntries(
    Object.entries(objectOf(group)).map(([id, one]) => [id, settings(objectOf(one))]),
  );

const askFirst = ({ tools, links }: JsonObject): JsonObject => ({
  ...PROMPT,
  tools: forEachOf(tools, () => ({ approval_mode: "prompt" })),
  ...(links != null && { links: forEachOf(links, () => PROMPT) }),
});

/**
 * The settings that have Codex ask about each tool of MCP servers, and of the apps that its user has
 * connected to ChatGPT, so that the same rule decides as for everybody else. Otherwise it would ask
 * only about those that say of themselves that they do harm.
 */
export async function askAboutTools(ask: AskCodex, cwd: string): Promise<JsonObject> {
  const { config } = await ask("config/read", { cwd });
  const patience = learnedAt.has(cwd) ? PATIENCE_MS : FIRST_PATIENCE_MS;
  // What Codex cannot tell of a plugin holds up nobody's work.
  const learning = learnPluginServers(ask, cwd)
    .catch(() => {})
    .finally(() => learnedAt.set(cwd, learnedAt.get(cwd) ?? NEVER));
  await Promise.race([learning, wait(patience)]);
  const { apps, mcp_servers, plugins } = objectOf(config);
  const configured = objectOf(plugins);
  const settingsOf = (id: string) => {
    const own = objectOf(objectOf(configured[id]).mcp_servers);
    return { mcp_servers: forEachOf({ ...pluginServers.get(id), ...own }, askFirst) };
  };
  const ids = new Set([...Object.keys(configured), ...pluginServers.keys()]);
  return {
    mcp_servers: forEachOf(mcp_servers, askFirst),
    apps: { ...forEachOf(apps, askFirst), _default: PROMPT },
    plugins: Object.fromEntries([...ids].map((id) => [id, settingsOf(id)])),
  };
}
