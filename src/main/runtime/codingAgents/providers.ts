import { join } from "node:path";
import type { LocalCliProvider, LocalCliProviderStatus } from "@/bridge/localCli";
import { readFileIfThere, replaceOwnFile } from "../../files";
import { askProgram, firstLineOf, resolveBinaryInPath } from "../../programs/installedPrograms";
import { desktop } from "../desktop";
import { objectOf } from "../json";

const LOCAL_CLI_CONFIG_FILENAME = "zavik.desktop.localCli.json";
const VERSION_TIMEOUT_MS = 3000;

const getLocalCliConfigPath = () => join(desktop.userDataFolder, LOCAL_CLI_CONFIG_FILENAME);

/** Which agents the user has switched on or off. */
function loadEnabledFlags(): Record<string, unknown> {
  const config: unknown = JSON.parse(readFileIfThere(getLocalCliConfigPath()) ?? "{}");
  return objectOf(objectOf(config).enabled);
}

export function setLocalCliProviderEnabled(provider: LocalCliProvider, enabled: boolean): void {
  const flags = { ...loadEnabledFlags(), [provider]: enabled };
  replaceOwnFile(getLocalCliConfigPath(), `${JSON.stringify({ enabled: flags }, null, 2)}\n`);
}

async function detectProvider(
  provider: LocalCliProvider,
  command: string,
): Promise<LocalCliProviderStatus> {
  const enabled = loadEnabledFlags()[provider] !== false;
  const path = await resolveBinaryInPath(command);
  const answer = path && (await askProgram(path, ["--version"], VERSION_TIMEOUT_MS));
  const version = answer ? firstLineOf(`${answer.stdout}\n${answer.stderr}`) : null;
  return { provider, command, path, version, available: version !== null, enabled };
}

export async function detectCliProviders(): Promise<
  Record<LocalCliProvider, LocalCliProviderStatus>
> {
  const [claude, codex, cursor] = await Promise.all([
    detectProvider("claude", "claude"),
    detectProvider("codex", "codex"),
    detectProvider("cursor", "cursor-agent"),
  ]);
  return { claude, codex, cursor };
}
