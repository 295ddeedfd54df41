import type { DesktopToolsManifest } from "@/bridge/localExecutor";
import { listDesktopMcpTools } from "./mcp/stdioMcpHost";
import { getCliPluginCapabilities } from "./plugins/status";
import { BASE_TOOL_MANIFEST } from "./workspace/baseTools";

let manifestSignature = "";
let manifestVersion = 0;

/** What this computer offers to agents right now. */
export async function buildDesktopToolsManifest(): Promise<DesktopToolsManifest> {
  const content = {
    baseTools: BASE_TOOL_MANIFEST,
    mcpTools: listDesktopMcpTools(),
    cliPlugins: await getCliPluginCapabilities(),
  };
  const signature = JSON.stringify(content);
  if (signature !== manifestSignature) {
    manifestSignature = signature;
    manifestVersion += 1;
  }
  return { version: manifestVersion, updatedAt: new Date().toISOString(), ...content };
}
