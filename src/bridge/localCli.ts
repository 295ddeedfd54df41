/** The coding agents that the host can run when the user has installed them. */
export type LocalCliProvider = "claude" | "codex" | "cursor";

export interface LocalCliProviderStatus {
  provider: LocalCliProvider;
  command: string;
  path: string | null;
  version: string | null;
  available: boolean;
  enabled: boolean;
}

/** One event of a coding agent's turn. */
export type LocalCliEvent =
  | { type: "text"; content: string }
  | { type: "thinking"; content: string }
  | { type: "tool-use"; callId: string; tool: string; input?: Record<string, unknown> }
  | { type: "tool-result"; callId: string; output: string }
  | {
      type: "status";
      status: string;
      /** Why the agent is held up, in its own words. */
      detail?: string;
      model?: string;
      cliSessionId?: string;
    }
  | {
      type: "done";
      doneStatus: "completed" | "failed" | "aborted";
      cliSessionId?: string;
      model?: string;
    }
  | {
      type: "error";
      content: string;
      errorCode?: "not_installed" | "not_logged_in" | "unknown";
    }
  | { type: "log"; content: string; level?: "stderr" };

export interface LocalCliRunEvent {
  runId: string;
  event: LocalCliEvent;
}
