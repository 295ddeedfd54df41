import type { AgentBackend, AgentTurn } from "./backend";
import { iterateStreamJsonProcess, resumeArguments } from "./streamJsonProcess";

const CURSOR_LOGIN_HINT =
  "未检测到 Cursor Agent 登录态，请在本机终端运行 `cursor-agent` 完成登录后重试 / Cursor Agent appears to be signed out — please run `cursor-agent` in a local terminal to sign in, then retry.";

const buildCursorArgv = ({ prompt, resumeSessionId, permissionMode }: AgentTurn) => [
  "agent",
  "-p",
  ...["--output-format", "stream-json"],
  "--stream-partial-output",
  ...(permissionMode() === "auto" ? ["--yolo"] : []),
  ...resumeArguments(resumeSessionId),
  // With a blank before it, the prompt cannot pass for an option.
  prompt.startsWith("-") ? ` ${prompt}` : prompt,
];

export const cursorBackend: AgentBackend = (turn) =>
  iterateStreamJsonProcess(
    {
      command: "cursor-agent",
      args: buildCursorArgv(turn),
      hearsAnswers: turn.permissionMode() === "normal",
      loginHint: CURSOR_LOGIN_HINT,
    },
    turn,
  );
