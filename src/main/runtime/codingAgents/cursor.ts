import type { AgentTurn } from "./backend";
import { iterateStreamJsonProcess, resumeArguments } from "./streamJsonProcess";

const CURSOR_LOGIN_HINT =
  "未检测到 Cursor Agent 登录态，请在本机终端运行 `cursor-agent` 完成登录后重试 / Cursor Agent appears to be signed out — please run `cursor-agent` in a local terminal to sign in, then retry.";

const buildCursorArgv = (
  { prompt, resumeSessionId, permissionMode }: AgentTurn,
  readsPrompt: boolean,
) => [
  "agent",
  "-p",
  ...["--output-format", "stream-json"],
  "--stream-partial-output",
  ...(permissionMode() === "auto" ? ["--yolo"] : []),
  ...resumeArguments(resumeSessionId),
  // With a blank before it, the prompt cannot pass for an option.
  ...(readsPrompt ? [] : [prompt.startsWith("-") ? ` ${prompt}` : prompt]),
];

/**
 * Windows starts Cursor Agent by scripts that take no line breaks and lose quotes, so that words of the
 * prompt could become options. There it reads the prompt from its input, to the end, and hears no
 * answers.
 */
export const cursorBackend = (turn: AgentTurn, platform = process.platform) => {
  const readsPrompt = platform === "win32";
  return iterateStreamJsonProcess(
    {
      command: "cursor-agent",
      args: buildCursorArgv(turn, readsPrompt),
      input: readsPrompt ? turn.prompt : undefined,
      hearsAnswers: !readsPrompt && turn.permissionMode() !== "auto",
      loginHint: CURSOR_LOGIN_HINT,
    },
    turn,
  );
};
