import { setTimeout as wait } from "node:timers/promises";
import { app, shell } from "electron";
import { operations } from "@/bridge/contract";
import { handle } from "../../bridge";
import { ensureDesktopMcpConfig } from "./config";
import {
  awaitDesktopMcpTools,
  endMcpServers,
  getDesktopMcpStatus,
  reloadDesktopMcpHost,
  runsMcpServers,
  startMcpServers,
} from "./stdioMcpHost";

/** What takes longer to end is killed with the host. */
const QUIT_LIMIT_MS = 3000;

/** Lets the page see and start the local MCP servers, and the user edit their configuration. */
export function registerDesktopMcpIpc(): void {
  const { desktopMcp } = operations;
  handle(desktopMcp.getStatus, getDesktopMcpStatus);
  handle(desktopMcp.listTools, awaitDesktopMcpTools);
  handle(desktopMcp.start, startMcpServers);
  handle(desktopMcp.reload, reloadDesktopMcpHost);
  handle(desktopMcp.ensureConfig, ensureDesktopMcpConfig);
  handle(desktopMcp.openConfigDir, () => {
    const path = ensureDesktopMcpConfig();
    shell.showItemInFolder(path);
    return path;
  });
  // Before that the user may still stay. Then nothing is shown any more, and servers can clean up.
  let ending: Promise<void> | undefined;
  app.on("will-quit", (event) => {
    if (!ending && !runsMcpServers()) return;
    event.preventDefault();
    ending ??= Promise.race([endMcpServers(), wait(QUIT_LIMIT_MS)]).then(() => app.exit());
  });
}
