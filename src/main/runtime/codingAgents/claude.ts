import type { AgentBackend, AgentTurn } from "./backend";
import { findUnapprovedServers } from "./claudeServers";
import { iterateStreamJsonProcess, resumeArguments } from "./streamJsonProcess";

const CLAUDE_LOGIN_HINT =
  "未检测到 Claude Code 登录态，请在本机终端运行 `claude` 完成登录后重试 / Claude Code appears to be signed out — please run `claude` in a local terminal to sign in, then retry.";

/**
 * Claude Code asks about all of these. What its user or the working folder has set up for it
 * elsewhere, be it a mode or a rule, allows nothing here. Hooks are off: they run commands of the
 * folder's, and may answer a question before the user does.
 */
const ASK_FIRST = {
  permissions: { ask: ["Bash", "PowerShell", "Edit", "Write", "NotebookEdit", "mcp__*"] },
  disableAllHooks: true,
};

/**
 * Claude Code is denied what the chat cannot follow: a question of its own form, and work for
 * later, which it would promise although it ends with the turn.
 */
const DENIED = ["AskUserQuestion", "CronCreate", "Monitor", "ScheduleWakeup", "Workflow"];

const buildClaudeArgv = ({ resumeSessionId }: AgentTurn, disabledMcpjsonServers: string[]) => [
  "-p",
  ...["--output-format", "stream-json"],
  ...["--input-format", "stream-json"],
  "--verbose",
  "--include-partial-messages",
  ...["--permission-prompt-tool", "stdio"],
  ...["--permission-mode", "default"],
  ...["--settings", JSON.stringify({ ...ASK_FIRST, disabledMcpjsonServers })],
  ...["--disallowedTools", DENIED.join()],
  ...resumeArguments(resumeSessionId),
];

/** Claude Code reads the prompt from its input, so no prompt can pass for an option. */
export const claudeBackend: AgentBackend = async function* (turn) {
  // It would start the folder's servers without the question that it asks in a terminal.
  const unapproved = await findUnapprovedServers(turn.cwd);
  yield* iterateStreamJsonProcess(
    {
      command: "claude",
      args: buildClaudeArgv(turn, unapproved),
      message: { type: "user", message: { role: "user", content: turn.prompt } },
      // What runs in the background would end with the turn, unfinished.
      settings: { CLAUDE_CODE_DISABLE_BACKGROUND_TASKS: "1" },
      hearsAnswers: true,
      loginHint: CLAUDE_LOGIN_HINT,
    },
    turn,
  );
};
