import type { CliPluginStatus } from "./cliPlugins";
import type { DesktopMcpTool } from "./desktopMcp";
import type { DesktopPermissionMode } from "./permissionMode";

/** The sign-in that the page lends the host for its own calls to the service. */
export interface LocalExecutorAuth {
  accessToken: string;
  /** Whose sign-in it is. */
  personId: string;
  organizationId: string;
}

/** What the user lets a chat do on this computer. */
export interface SessionLocalEntry {
  workspaceRoot: string | null;
  permissionMode: DesktopPermissionMode;
}

/** What the page may know of this computer's registration; the credential stays in the host. */
export interface PublicHostState {
  hostId: string;
  displayName: string;
  remoteControlEnabled: boolean;
  /** Tells this computer from others to which the page's own storage was copied. */
  computer: string;
}

export interface RegistrationWishes {
  forceReregister?: boolean;
  remoteControlEnabled?: boolean;
}

export interface DesktopTool {
  name: string;
  description: string;
  /** JSON schema of the arguments. */
  parameters: Record<string, unknown>;
}

/** The tools that this computer offers to agents. */
export interface DesktopToolsManifest {
  /** Raised whenever the content changes. */
  version: number;
  updatedAt: string;
  baseTools: DesktopTool[];
  mcpTools: DesktopMcpTool[];
  cliPlugins: CliPluginStatus[];
}
