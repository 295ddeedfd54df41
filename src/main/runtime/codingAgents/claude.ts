import type { AgentBackend, AgentTurn } from "./backend";
import { iterateStreamJsonProcess, resumeArguments } from "./streamJsonProcess";

const CLAUDE_LOGIN_HINT =
  "未检测到 Claude Code 登录态，请在本机终端运行 `claude` 完成登录后重试 / Claude Code appears to be signed out — please run `claude` in a local terminal to sign in, then retry.";

const buildClaudeArgv = ({ resumeSessionId, permissionMode }: AgentTurn) => [
  "-p",
  ...["--output-format", "stream-json"],
  ...["--input-format", "stream-json"],
  "--verbose",
  "--include-partial-messages",
  ...(permissionMode === "auto" ? ["--permission-mode", "bypassPermissions"] : []),
  ...["--disallowedTools", "AskUserQuestion"],
  ...resumeArguments(resumeSessionId),
];

/** Claude Code reads the prompt from its input, so no prompt can pass for an option. */
export const claudeBackend: AgentBackend = (turn) =>
  iterateStreamJsonProcess(
    {
      command: "claude",
      args: buildClaudeArgv(turn),
      message: { type: "user", message: { role: "user", content: turn.prompt } },
      hearsAnswers: true,
      loginHint: CLAUDE_LOGIN_HINT,
    },
    turn,
  );
