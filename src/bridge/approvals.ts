/** A question of the host to the user: may this be done on the computer? */
export interface PendingDesktopLocalApproval {
  requestId: string;
  /** The chat in which the question is shown. */
  sessionId: string | null;
  toolCallId?: string;
  kind: "shell_run" | "workspace_write" | "mcp_call" | "cli_plugin_run";
  summary: string;
  command?: string;
  args?: string[];
  cwdRelative?: string;
  relativePath?: string;
  tool?: string;
  /** What the tool is given, where neither a command nor a path tells it. */
  input?: Record<string, unknown>;
  pluginSlug?: string;
  pluginName?: string;
}

export interface DesktopApprovalDecision {
  requestId: string;
  approved: boolean;
}

/** How many questions wait in chats that are not in view. */
export interface ApprovalsPendingSummary {
  pendingBySession: Record<string, number>;
  total: number;
}
