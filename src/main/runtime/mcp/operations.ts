import { shell } from "electron";
import { operations } from "@/bridge/contract";
import { handle } from "../../bridge";
import { ensureDesktopMcpConfig } from "./config";
import {
  awaitDesktopMcpTools,
  getDesktopMcpStatus,
  reloadDesktopMcpHost,
  startMcpServers,
} from "./stdioMcpHost";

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
}
