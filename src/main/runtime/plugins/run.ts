import { mkdir } from "node:fs/promises";
import { basename, join } from "node:path";
import { isOnAnotherComputer } from "../../files";
import { runForAgent } from "../agentProgram";
import { appendAuditLog } from "../auditLog";
import { listArgument, type RunTool, textArgument, work } from "../calls/invocation";
import { desktop } from "../desktop";
import { requireCliPlugin } from "./catalog";
import { findCliPlugin } from "./status";

const FORBIDDEN_INTERPRETERS = new Set([
  ..."sh bash zsh dash ash fish csh tcsh ksh".split(" "),
  ..."cmd powershell pwsh wsl".split(" ").flatMap((name) => [name, `${name}.exe`]),
]);

const FORBIDDEN_FLAGS = new Set(["-c", "/c", "--command", "-Command", "-EncodedCommand"]);

const TOKEN_LIKE_ARG =
  /^--?(token|secret|password|passwd|cookie|authorization|bot-secret|access-token|api-key|apikey)(=|$)/i;

/** Keeps agents from anything that hands its arguments on to a shell. */
function assertSafeArgv(args: string[]) {
  if (args.length === 0) throw new Error("CLI plugin argv must not be empty");
  for (const arg of args) {
    if (!arg.trim()) throw new Error("CLI plugin argv contains an empty token");
    const name = basename(arg).toLowerCase();
    if (FORBIDDEN_INTERPRETERS.has(name)) throw new Error(`unsafe argv interpreter: ${name}`);
    if (FORBIDDEN_FLAGS.has(arg)) throw new Error(`unsafe argv flag: ${arg}`);
  }
}

/** Signing in and installing are the user's, and so are all credentials. */
function assertAgentMayRun(slug: string, args: string[]): void {
  assertSafeArgv(args);
  if (args.some((arg) => TOKEN_LIKE_ARG.test(arg))) {
    throw new Error("CLI plugin argv must not include token-like arguments");
  }
  const command = args.find((arg) => !arg.startsWith("-"));
  const isInstall = requireCliPlugin(slug).installArgv.every((token, i) => token === args[i]);
  if (command === "auth" || command === "install" || isInstall) {
    throw new Error("install/auth argv is forbidden for desktop_cli_plugin_run");
  }
}

/** Runs a plugin's program for an agent, in a folder of the plugin's own. */
export const runCliPlugin: RunTool = async (invocation) => {
  const slug = textArgument(invocation, "pluginSlug") ?? "";
  const args = listArgument(invocation, "args") ?? [];
  requireCliPlugin(slug);
  if (!textArgument(invocation, "agentId")?.trim()) throw new Error("agentId is required");
  if (!invocation.sessionId?.trim()) throw new Error("sessionId is required");
  const { path, status } = await findCliPlugin(slug);
  if (!path || status.readiness !== "ready") {
    throw new Error(`CLI plugin is not ready (${status.readiness})`);
  }
  assertAgentMayRun(slug, args);

  const folder = join(desktop.userDataFolder, "plugin-workdirs", slug);
  await mkdir(folder, { recursive: true });
  // Where a company keeps its users' settings on a server, Windows' shell could not work in it.
  const cwd = isOnAnotherComputer(folder) ? undefined : folder;
  // By its full path, since systems may take a program of that name that lies in the folder.
  const result = await work(invocation, () =>
    runForAgent(path, args, { cwd, signal: invocation.stopped }),
  );
  appendAuditLog({
    kind: "cli_plugin_run",
    tool: invocation.tool,
    approved: "auto",
    summary: `CLI plugin: ${slug}`,
  });
  return result;
};
