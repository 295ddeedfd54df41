import { contextBridge, type IpcRendererEvent, ipcRenderer } from "electron";
import { operations } from "./contract";
import type { Operation } from "./operation";

type Table = { [name: string]: Operation | Table };

function methodOf({ kind, channel }: Operation) {
  switch (kind) {
    case "request":
      return (...args: unknown[]) => ipcRenderer.invoke(channel, ...args);
    case "message":
      return (value: unknown) => ipcRenderer.send(channel, value);
    case "event":
      return (listener: (payload: unknown) => void) => {
        const forward = (_event: IpcRendererEvent, payload: unknown) => listener(payload);
        ipcRenderer.on(channel, forward);
        return () => {
          ipcRenderer.removeListener(channel, forward);
        };
      };
  }
}

const isOperation = (entry: Operation | Table): entry is Operation =>
  typeof entry.channel === "string";

function apiOf(table: Table): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(table).map(([name, entry]) => [
      name,
      isOperation(entry) ? methodOf(entry) : apiOf(entry),
    ]),
  );
}

try {
  contextBridge.exposeInMainWorld("api", apiOf(operations));
  contextBridge.exposeInMainWorld("electron", { process: { platform: process.platform } });
} catch (error) {
  console.error("[bridge] the page has no access to the host:", error);
}
