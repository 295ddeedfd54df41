import type { DesktopToolsManifest } from "@/bridge/localExecutor";
import { listDesktopMcpTools } from "./mcp/stdioMcpHost";
import { knownCliPlugins } from "./plugins/status";
import { BASE_TOOL_MANIFEST } from "./workspace/baseTools";

let manifestSignature = "";
let manifestVersion = 0;

/** What this computer offers to agents, as far as it is known at this moment. */
export function buildDesktopToolsManifest(): DesktopToolsManifest {
  const content = {
    baseTools: BASE_TOOL_MANIFEST,
    mcpTools: listDesktopMcpTools(),
    cliPlugins: knownCliPlugins(),
  };
  const signature = JSON.stringify(content);
  if (signature !== manifestSignature) {
    manifestSignature = signature;
    manifestVersion += 1;
  }
  return { version: manifestVersion, updatedAt: new Date().toISOString(), ...content };
}
