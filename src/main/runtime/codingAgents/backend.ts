import type { PendingDesktopLocalApproval } from "@/bridge/approvals";
import type { LocalCliEvent } from "@/bridge/localCli";
import type { DesktopPermissionMode } from "@/bridge/permissionMode";
import { resolveBinaryInPath } from "../../programs/installedPrograms";
import { startProgram } from "../../programs/programs";
import { terminalEnvironment } from "../../programs/searchPath";

/** What a coding agent wants to do, as the user is asked about it. */
export type AgentQuestion = Omit<PendingDesktopLocalApproval, "requestId" | "sessionId">;

export interface AgentTurn {
  prompt: string;
  /** The folder in which the agent works. */
  cwd: string;
  /** The agent's own conversation that the turn goes on with. */
  resumeSessionId?: string;
  /** Read anew for each question, since the user may change it at any time. */
  permissionMode: () => DesktopPermissionMode;
  /** Ends the agent. */
  signal: AbortSignal;
  /** The question is taken back when the program that has asked is gone. */
  requestApproval: (question: AgentQuestion, gone: AbortSignal) => Promise<boolean>;
}

/**
 * Runs a turn and yields its events. Whoever reads them may stop at any time: that ends the agent.
 * A turn that goes wrong fails with the text for the user.
 */
export type AgentBackend = (turn: AgentTurn) => AsyncGenerator<LocalCliEvent>;

type ErrorCode = Extract<LocalCliEvent, { type: "error" }>["errorCode"];

export class AgentError extends Error {
  constructor(
    message: string,
    readonly errorCode?: ErrorCode,
  ) {
    super(message);
  }
}

/** The agent knows nothing any more of the conversation that the turn should go on with. */
export class ConversationLost extends Error {}

/**
 * Starts an installed agent. It is looked up first, since systems may also take a program of that
 * name that lies in the folder where the agent is to work, and anybody may have put it there.
 */
export async function startAgent(
  command: string,
  args: string[],
  { cwd, signal }: AgentTurn,
  settings: NodeJS.ProcessEnv = {},
) {
  const path = await resolveBinaryInPath(command);
  if (!path) {
    throw new AgentError(
      `未找到命令 \`${command}\`，请确认已安装并在 PATH 中 / Command \`${command}\` was not found — please make sure it is installed and on PATH.`,
      "not_installed",
    );
  }
  return startProgram(path, args, {
    cwd,
    signal,
    env: { ...(await terminalEnvironment()), ...settings },
  });
}
