import { EventEmitter, once } from "node:events";
import { operations } from "@/bridge/contract";
import type { LocalExecutorAuth } from "@/bridge/localExecutor";
import { desktop } from "./desktop";
import { keepSecret } from "./secrets";

/** What the page has lent, and the API for which it is good. */
export interface HostSignIn extends LocalExecutorAuth {
  apiBaseUrl: string;
}

export type ServiceScope = Omit<HostSignIn, "accessToken">;

export const isSameScope = (one: ServiceScope, other: ServiceScope): boolean =>
  one.personId === other.personId &&
  one.organizationId === other.organizationId &&
  one.apiBaseUrl === other.apiBaseUrl;

/** The sign-in that the page has lent. Its token is empty from when the service has refused it. */
let held: HostSignIn | null = null;

const changes = new EventEmitter().setMaxListeners(0);

export const heldSignIn = (): HostSignIn | null => held;

/** Answers whether the sign-in has moved to another organisation or API. */
export function holdSignIn(auth: HostSignIn | null): boolean {
  const before = held;
  if (auth) keepSecret(auth.accessToken);
  held = auth && {
    accessToken: auth.accessToken,
    personId: auth.personId,
    organizationId: auth.organizationId,
    apiBaseUrl: auth.apiBaseUrl,
  };
  changes.emit("change");
  return before !== null && held !== null && !isSameScope(before, held);
}

/** The sign-in as soon as it can be used: at once, or when the page has lent a new one. */
export async function usableSignIn(signal: AbortSignal): Promise<HostSignIn> {
  for (;;) {
    signal.throwIfAborted();
    if (held?.accessToken && held.organizationId) return held;
    await once(changes, "change", { signal });
  }
}

/**
 * The service has refused a token. The page renews it and lends the new one; all that the runtime
 * remembers and does stays as it is. A token that has been replaced meanwhile says nothing.
 */
export function dropAccessToken(accessToken: string): void {
  if (held?.accessToken !== accessToken) return;
  console.warn("[local-executor] unauthorized (401); waiting for a renewed sign-in");
  holdSignIn({ ...held, accessToken: "" });
  desktop.sendToPage(operations.onSessionExpired, accessToken);
}
