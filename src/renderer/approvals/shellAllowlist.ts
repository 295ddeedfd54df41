import { subscribeMember } from "@/renderer/client/session/memberScope";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";

/** A line break is no blank: what follows it is another command. */
export function normalizePrefix(prefix: string) {
  return prefix.replace(/[^\S\n]+/g, " ").trim();
}

function normalizePrefixes(prefixes: unknown[]) {
  const texts = prefixes.filter((prefix) => typeof prefix === "string");
  return [...new Set(texts.map(normalizePrefix).filter(Boolean))];
}

/** The beginnings of command lines that run without a question. */
const allowlist = createOwnedStore<string[]>(() => [], {
  key: "zavik.desktop.shellAllowlist",
  check: (stored) => (Array.isArray(stored) ? normalizePrefixes(stored) : undefined),
});

/** The host forgets the list when it ends, so it gets it anew before it starts work. */
export async function syncShellAllowlistToMain() {
  await window.api?.localExecutor.setShellAllowlist(allowlist.get());
}

// What one person always allows, the next one is asked.
subscribeMember(() => {
  syncShellAllowlistToMain().catch((error) =>
    console.warn("[desktop-local-approval] allowed commands not passed on", error),
  );
});

export async function addShellAllowlistPrefixAndSync(prefix: string) {
  allowlist.set((prefixes) => normalizePrefixes([...prefixes, prefix]));
  await window.api?.localExecutor.addShellAllowlistPrefix(prefix);
}
