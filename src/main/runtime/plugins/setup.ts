import type { CliPluginAuthenticationMethod, CliPluginInstallResult } from "@/bridge/cliPlugins";
import { resolveBinaryInPath } from "../../programs/installedPrograms";
import { runProgram } from "../../programs/programs";
import { requireCliPlugin } from "./catalog";
import { listCliPlugins, watchCliPlugins } from "./status";
import { openCommandInSystemTerminal } from "./terminal";

const INSTALL_LIMITS = { timeoutMs: 5 * 60_000, maxOutputBytes: 0 };

export async function installCliPlugin(slug: string): Promise<CliPluginInstallResult> {
  const { installArgv } = requireCliPlugin(slug);
  const command = installArgv.join(" ");
  const [program, ...args] = installArgv;
  const exitCode = await runProgram(program, args, INSTALL_LIMITS).then(
    (run) => run.exitCode,
    () => null,
  );
  if (exitCode !== 0) return { ok: false, error: "install command failed", command };
  await listCliPlugins();
  return { ok: true, command };
}

/** Lets the user sign in to a plugin's program, in a terminal. */
export async function openCliPluginAuthentication(
  slug: string,
  method: CliPluginAuthenticationMethod = "qr",
): Promise<void> {
  const { binary, authArgv } = requireCliPlugin(slug);
  const args = authArgv.get(method);
  if (!args) throw new Error("Unknown CLI authentication method");
  const program = (await resolveBinaryInPath(binary)) ?? binary;
  await openCommandInSystemTerminal([program, ...args]);
  watchCliPlugins();
}
