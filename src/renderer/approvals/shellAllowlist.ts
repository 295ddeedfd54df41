import { subscribeMember } from "@/renderer/client/session/memberScope";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";

function linesIn(stored: unknown[]) {
  const texts = stored.filter((line) => typeof line === "string");
  return [...new Set(texts.map((line) => line.trim()).filter(Boolean))];
}

/** The command lines and tools that run without a question on this computer. */
export const allowlist = createOwnedStore<string[]>(() => [], {
  key: "zavik.desktop.shellAllowlist",
  check: (stored) => (Array.isArray(stored) ? linesIn(stored) : undefined),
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

export async function addShellAllowlistPrefixAndSync(line: string) {
  allowlist.set((lines) => linesIn([...lines, line]));
  await window.api?.localExecutor.addShellAllowlistPrefix(line);
}
