import { subscribeMember } from "@/renderer/client/session/memberScope";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";

/** The commands and tools that run without a question on this computer. */
export const allowlist = createOwnedStore<string[]>(() => [], {
  key: "zavik.desktop.shellAllowlist",
  check: (stored) =>
    Array.isArray(stored) ? stored.filter((each) => typeof each === "string") : undefined,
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

export async function addShellAllowlistPrefixAndSync(permission: string) {
  allowlist.set((others) => [...new Set([...others, permission])]);
  await window.api?.localExecutor.addShellAllowlistPrefix(permission);
}
