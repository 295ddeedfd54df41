/** A chat session as the screens know it. */
export interface ChatSessionSummary {
  id: string;
  /** Falls back to the agent's name, so it is never blank. */
  title: string;
  createdAt: string;
  updatedAt: string;
  agentId: string | null;
  agentName: string | null;
  agentAvatarUrl: string | null;
  contextDocumentTitle: string | null;
  contextProjectId: string | null;
  contextFolderId: string | null;
  cursorLastRunStatus: string | null;
  activeSkill: unknown;
  /** The computer whose files and programs the session's agent may use. */
  boundHostId: string | null;
  boundHost: { displayName: string; status: "online" | "offline" } | null;
  originClientPlatform: string | null;
  remoteControlEnabled: boolean;
  /** How many messages it has, in words; missing for an empty session. */
  preview?: string;
  activeRunId: string | null;
  /** The turns of a "local_cli" session are the work of a coding agent on a computer. */
  executionMode: "zavik_agent" | "local_cli";
  cliProvider: string | null;
  cliCwd: string | null;
}
