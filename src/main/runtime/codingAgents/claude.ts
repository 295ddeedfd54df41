import type { AgentBackend, AgentTurn } from "./backend";
import { isTrustedByUser, newMcpServers } from "./claudeTrust";
import { iterateStreamJsonProcess, resumeArguments } from "./streamJsonProcess";

const CLAUDE_LOGIN_HINT =
  "未检测到 Claude Code 登录态，请在本机终端运行 `claude` 完成登录后重试 / Claude Code appears to be signed out — please run `claude` in a local terminal to sign in, then retry.";

/**
 * Claude Code asks about all of these. What its user or the working folder has set up for it
 * elsewhere, be it a mode or a rule, allows nothing here. Hooks are off: they run commands of the
 * folder's, and may answer a question before the user does.
 */
const ASK_FIRST = {
  permissions: {
    ask: [
      "Bash",
      "PowerShell",
      "Edit",
      "Write",
      "NotebookEdit",
      "SendMessage",
      "ReadMcpResourceTool",
      "mcp__*",
    ],
  },
  // Commands within a sandbox would pass these rules.
  sandbox: { autoAllowBashIfSandboxed: false },
  disableAllHooks: true,
};

/** Claude Code is denied what the chat cannot follow. */
const DENIED = [
  // Questions of its own form, be they about a plan.
  "AskUserQuestion",
  "EnterPlanMode",
  "ExitPlanMode",
  // Work for later, which it would promise although it ends with the turn.
  "CronCreate",
  "Monitor",
  "ScheduleWakeup",
  "Workflow",
  // Work in another folder than the one by whose files commands are judged.
  "EnterWorktree",
  "Agent(isolation:*)",
];

/**
 * Without a terminal, Claude Code does not ask whether its user trusts the working folder, whose
 * settings and servers may run any program. In a folder that is not trusted it goes by the user's
 * own alone. That hides the folder's instructions too, unless it is also an additional one.
 */
const UNTRUSTED = {
  args: ["--setting-sources", "user", "--add-dir", "."],
  settings: { CLAUDE_CODE_ADDITIONAL_DIRECTORIES_CLAUDE_MD: "1" },
};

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
  const limits = (await isTrustedByUser(turn.cwd)) ? { args: [], settings: {} } : UNTRUSTED;
  yield* iterateStreamJsonProcess(
    {
      command: "claude",
      args: [...buildClaudeArgv(turn, await newMcpServers(turn.cwd)), ...limits.args],
      input: `${JSON.stringify({ type: "user", message: { role: "user", content: turn.prompt } })}\n`,
      settings: {
        // What runs in the background would end with the turn, unfinished.
        CLAUDE_CODE_DISABLE_BACKGROUND_TASKS: "1",
        // So a long build may take as long as a turn, which the service gives half an hour.
        BASH_MAX_TIMEOUT_MS: "1800000",
        // Each command begins in the working folder, as whoever is asked about it will think.
        CLAUDE_BASH_MAINTAIN_PROJECT_WORKING_DIR: "1",
        ...limits.settings,
      },
      hearsAnswers: true,
      loginHint: CLAUDE_LOGIN_HINT,
    },
    turn,
  );
};
