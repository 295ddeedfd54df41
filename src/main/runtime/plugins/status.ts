import { join } from "node:path";
import type { CliPluginStatus } from "@/bridge/cliPlugins";
import { readFileIfThere, replaceOwnFile } from "../../files";
import { askProgram, firstLineOf, resolveBinaryInPath } from "../../programs/installedPrograms";
import { desktop } from "../desktop";
import { objectOf, parseJsonObject, textOf } from "../json";
import { CLI_PLUGIN_CATALOG, requireCliPlugin } from "./catalog";

const CLI_PLUGIN_STATE_FILENAME = "zavik.desktop.cliPlugins.json";

/** While the user signs in in a terminal, which tells nobody when that is done. */
const WATCH_MS = 10 * 60_000;
const RECHECK_MS = 15_000;

const PROBE_TIMEOUT_MS = 8_000;

/** Whether a sign-in status, which is a word or a JSON object, tells of a signed-in user. */
export function parseAuthReady(output: string): boolean {
  if (/^\s*(authorized|authenticated|ready)\s*$/i.test(output)) return true;
  const reply = parseJsonObject(output);
  if (!reply || (reply.error ?? null) !== null) return false;
  const flags = [reply.authenticated, reply.loggedIn, reply.logged_in];
  if (flags.includes(false)) return false;
  return flags.includes(true) || /^(authenticated|ready|logged_in)$/i.test(textOf(reply.status));
}

/** Notes for the user what has changed. Nothing in the client depends on it, or fails by it. */
function saveCliPluginProbe({ slug, version }: CliPluginStatus) {
  const path = join(desktop.userDataFolder, CLI_PLUGIN_STATE_FILENAME);
  try {
    const plugins = objectOf(parseJsonObject(readFileIfThere(path) ?? "")?.plugins);
    if (objectOf(plugins[slug]).version === version) return;
    const probe = { slug, version, probedAt: new Date().toISOString() };
    const state = { plugins: { ...plugins, [slug]: probe } };
    replaceOwnFile(path, `${JSON.stringify(state, null, 2)}\n`);
  } catch (error) {
    console.warn("[cli-plugins] probe not written:", error);
  }
}

/** Looks whether a plugin is installed, and asks it whether the user has signed in. */
export async function findCliPlugin(
  slug: string,
): Promise<{ path: string | null; status: CliPluginStatus }> {
  const { binary, detectArgv, authStatusArgv } = requireCliPlugin(slug);
  const path = await resolveBinaryInPath(binary);
  const ask = async (argv: string[]) =>
    (path && (await askProgram(path, argv, PROBE_TIMEOUT_MS))?.stdout) || "";
  const [version, auth] = await Promise.all([ask(detectArgv), ask(authStatusArgv)]);
  const installed = parseAuthReady(auth) ? "ready" : "not_authenticated";
  const status: CliPluginStatus = {
    slug,
    version: firstLineOf(version),
    readiness: path ? installed : "not_installed",
  };
  saveCliPluginProbe(status);
  return { path, status };
}

let lastLook: { at: number; list: Promise<CliPluginStatus[]> } | undefined;
let found: CliPluginStatus[] = [];

/** Until then somebody may be installing a plugin or signing in to it. */
let unsettledUntil = 0;

async function lookForCliPlugins() {
  const plugins = await Promise.all([...CLI_PLUGIN_CATALOG.keys()].map(findCliPlugin));
  found = plugins.map(({ status }) => status);
  return found;
}

export function listCliPlugins(): Promise<CliPluginStatus[]> {
  const list = lookForCliPlugins();
  lastLook = { at: performance.now(), list };
  return list;
}

/** The plugins as agents are told of them: as they were found last. Nothing is started for it. */
export function getCliPluginCapabilities(): Promise<CliPluginStatus[]> {
  const now = performance.now();
  const isOld = !lastLook || (now < unsettledUntil && now - lastLook.at >= RECHECK_MS);
  return lastLook && !isOld ? lastLook.list : listCliPlugins();
}

/** The same without waiting: what is not known yet is told later. */
export function knownCliPlugins(): CliPluginStatus[] {
  void getCliPluginCapabilities();
  return found;
}

/** Has agents hear soon of a change that the user makes outside of the client. */
export function watchCliPlugins(): void {
  unsettledUntil = performance.now() + WATCH_MS;
}
