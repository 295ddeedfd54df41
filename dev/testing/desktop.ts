import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { HostEvent } from "@/bridge/operation";
import { configureLocalExecutor } from "@/main/runtime/desktop";

/**
 * Gives a test of the agent runtime a program around it: an empty user-data folder, a secure store
 * in memory, and a page that hands what it is told to whoever listens.
 */
export function installTestDesktop() {
  const userDataFolder = mkdtempSync(join(tmpdir(), "zavik-runtime-"));
  const stored = new Map<string, string>();
  const listeners = new Map<string, ((payload: never) => void)[]>();

  const desktop = {
    userDataFolder,
    appVersion: "0.0.0",
    hasWindow: () => true,
    sendToPage: <Payload>(
      { channel }: HostEvent<Payload>,
      ...[payload]: Payload extends void ? [] : [Payload]
    ) => {
      for (const listener of listeners.get(channel) ?? []) listener(payload as never);
    },
    withdrawNotices: () => {},
    secureStore: {
      get: (key: string) => stored.get(key) ?? null,
      set: (key: string, value: string) => void stored.set(key, value),
      delete: (key: string) => void stored.delete(key),
    },
  };
  configureLocalExecutor(desktop);

  function onPage<Payload>({ channel }: HostEvent<Payload>, listener: (payload: Payload) => void) {
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
  }

  return Object.assign(desktop, { onPage, stored });
}
