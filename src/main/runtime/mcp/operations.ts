import { app, shell } from "electron";
import { operations } from "@/bridge/contract";
import { handle } from "../../bridge";
import { ensureDesktopMcpConfig } from "./config";
import {
  endMcpServers,
  getDesktopMcpStatus,
  listDesktopMcpTools,
  reloadDesktopMcpHost,
} from "./stdioMcpHost";

/** Lets the page see and reload the local MCP servers, and the user edit their configuration. */
export function registerDesktopMcpIpc(): void {
  const { desktopMcp } = operations;
  handle(desktopMcp.getStatus, getDesktopMcpStatus);
  handle(desktopMcp.listTools, listDesktopMcpTools);
  handle(desktopMcp.reload, reloadDesktopMcpHost);
  handle(desktopMcp.ensureConfig, ensureDesktopMcpConfig);
  handle(desktopMcp.openConfigDir, () => {
    const path = ensureDesktopMcpConfig();
    shell.showItemInFolder(path);
    return path;
  });
  // Before that the user may still stay. Servers that take their time are killed as the host ends.
  app.on("will-quit", endMcpServers);
}
