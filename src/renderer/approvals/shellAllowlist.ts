import { readStoredJson, writeStored } from "@/renderer/kit/storage";

export const SHELL_ALLOWLIST_KEY = "zavik.desktop.shellAllowlist";

export function normalizePrefix(prefix: string) {
  return prefix.replace(/\s+/g, " ").trim();
}

/** The beginnings of command lines that run without a question. */
export function readShellAllowlist(): string[] {
  const stored = readStoredJson(SHELL_ALLOWLIST_KEY, (value) =>
    Array.isArray(value) ? value : undefined,
  );
  const prefixes = (stored ?? []).filter((prefix) => typeof prefix === "string");
  return prefixes.map(normalizePrefix).filter(Boolean);
}

function writeShellAllowlist(prefixes: string[]) {
  const filled = prefixes.map(normalizePrefix).filter(Boolean);
  writeStored(SHELL_ALLOWLIST_KEY, JSON.stringify([...new Set(filled)]));
}

/** The host forgets the list when it ends, so it gets it anew before it starts work. */
export async function syncShellAllowlistToMain() {
  await window.api?.localExecutor.setShellAllowlist(readShellAllowlist());
}

export async function addShellAllowlistPrefixAndSync(prefix: string) {
  writeShellAllowlist([...readShellAllowlist(), prefix]);
  const host = window.api?.localExecutor;
  if (host) writeShellAllowlist(await host.addShellAllowlistPrefix(normalizePrefix(prefix)));
}
