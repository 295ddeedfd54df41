import { join } from "node:path";
import type { CliPluginStatus } from "@/bridge/cliPlugins";
import { replaceFile } from "../../files";
import { askProgram, firstLineOf, resolveBinaryInPath } from "../../installedPrograms";
import { desktop } from "../desktop";
import { parseJsonObject, textOf } from "../json";
import { CLI_PLUGIN_CATALOG, requireCliPlugin } from "./catalog";

const CLI_PLUGIN_STATE_FILENAME = "zavik.desktop.cliPlugins.json";
const CLI_PLUGIN_CAPABILITY_TTL_MS = 15_000;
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

const lastProbes: Record<string, object> = {};

/** Notes for the user what was found. Nothing in the client depends on it, or fails by it. */
function saveCliPluginProbe({ slug, version }: CliPluginStatus) {
  lastProbes[slug] = { slug, version, probedAt: new Date().toISOString() };
  try {
    replaceFile(
      join(desktop.userDataFolder, CLI_PLUGIN_STATE_FILENAME),
      `${JSON.stringify({ plugins: lastProbes }, null, 2)}\n`,
    );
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

export async function listCliPlugins(): Promise<CliPluginStatus[]> {
  const found = await Promise.all([...CLI_PLUGIN_CATALOG.keys()].map(findCliPlugin));
  return found.map(({ status }) => status);
}

let capabilities: { askedAt: number; list: Promise<CliPluginStatus[]> } | undefined;

/** The plugins as agents are told of them: a few seconds old, so that not every poll looks anew. */
export function getCliPluginCapabilities(): Promise<CliPluginStatus[]> {
  const now = performance.now();
  if (!capabilities || now - capabilities.askedAt >= CLI_PLUGIN_CAPABILITY_TTL_MS) {
    capabilities = { askedAt: now, list: listCliPlugins() };
  }
  return capabilities.list;
}
