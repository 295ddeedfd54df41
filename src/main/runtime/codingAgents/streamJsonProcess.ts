import type { LocalCliEvent } from "@/bridge/localCli";
import { linesOf, piecesOf } from "../../programs/outputLines";
import { type JsonObject, parseJsonObject, textOf } from "../json";
import { AgentError, type AgentTurn, ConversationLost, startAgent } from "./backend";
import { resolveClaudeControlRequest } from "./claudeControl";
import { joined } from "./joined";
import { mapStreamJsonRecord } from "./streamJson";

const NOT_LOGGED_IN_PATTERNS = [
  /not logged in/i,
  /not authenticated/i,
  /unauthorized/i,
  /\b401\b/,
  /authentication required/i,
  /please\s+(run|execute).{0,40}(login|auth|sign[\s-]?in)/i,
  /please\s+log\s?in/i,
  /invalid api key/i,
  /no (api key|credentials?) (found|set|configured)/i,
];

/** Claude Code's advice about accounts, which it gives at every start. */
const NOISE_STDERR_PATTERNS = [
  /claude\.ai connectors are disabled/i,
  /takes precedence over your claude\.ai login/i,
  /Unset it to load your organization's connectors/i,
];

const matchesAny = (text: string, patterns: RegExp[]) =>
  patterns.some((pattern) => pattern.test(text));

const OWN_COMMAND_REFUSED =
  "这个斜杠命令一开始就要运行命令，而 Claude Code 无法在这里为此询问你。请在本机终端的 `claude` 中使用它。/ This slash command begins by running a command, about which Claude Code cannot ask you here. Please use it in `claude` in a local terminal.";

interface StreamJsonAgent {
  command: string;
  args: string[];
  /** Variables for the agent's environment. */
  settings?: NodeJS.ProcessEnv;
  /** Written to the agent first. */
  input?: string;
  /** The agent hears answers to its questions; without them its input ends at once. */
  hearsAnswers: boolean;
  /** Tells the user how to sign in. */
  loginHint: string;
}

/** The arguments that let a program go on with an earlier conversation. */
export function resumeArguments(sessionId: string | undefined): string[] {
  if (!sessionId) return [];
  // The program would take it for an option.
  if (sessionId.startsWith("-")) throw new AgentError(`Invalid session id: ${sessionId}`);
  return ["--resume", sessionId];
}

/** Such a record ends the turn, though the program may run on or end as if all were well. */
function assertUsable(record: JsonObject, { loginHint }: StreamJsonAgent) {
  if (record.type === "assistant" && record.error === "authentication_failed") {
    throw new AgentError(loginHint, "not_logged_in");
  }
  if (/Shell command permission check failed/.test(textOf(record.local_command_source))) {
    throw new AgentError(OWN_COMMAND_REFUSED);
  }
  if (record.type === "result" && /No conversation found/.test(String(record.errors))) {
    throw new ConversationLost();
  }
}

/** Runs an agent that writes one JSON record a line, and yields the events of its records. */
export async function* iterateStreamJsonProcess(
  agent: StreamJsonAgent,
  turn: AgentTurn,
): AsyncGenerator<LocalCliEvent> {
  const { command, args, settings, input, hearsAnswers, loginHint } = agent;
  const program = await startAgent(command, args, turn, settings);
  const write = (record: JsonObject) => {
    if (program.stdin.writable) program.stdin.write(`${JSON.stringify(record)}\n`);
  };
  if (input) program.stdin.write(input);
  if (!hearsAnswers) program.stdin.end();

  let isSignedOut = false;
  async function* readErrors(): AsyncGenerator<LocalCliEvent> {
    for await (const piece of piecesOf(program.stderr)) {
      const content = piece.trim();
      if (!content || matchesAny(content, NOISE_STDERR_PATTERNS)) continue;
      isSignedOut ||= matchesAny(content, NOT_LOGGED_IN_PATTERNS);
      yield { type: "log", content, level: "stderr" };
    }
  }

  async function* readOutput(): AsyncGenerator<LocalCliEvent> {
    const state = { sawPartialText: false };
    for await (const line of linesOf(program.stdout)) {
      const record = parseJsonObject(line);
      if (!record) {
        if (line.trim()) yield { type: "log", content: line.replace(/\n$/, "") };
        continue;
      }
      assertUsable(record, agent);
      const answer = await resolveClaudeControlRequest(record, turn, (question) =>
        turn.requestApproval(question, program.gone),
      );
      if (answer) write(answer);
      else yield* mapStreamJsonRecord(record, state);
    }
  }

  try {
    // Errors show while a question waits for the user.
    yield* joined(readOutput(), readErrors());
  } finally {
    await program.stop();
  }
  const { exitCode, endedBy } = await program.ended.catch((failure: Error) => {
    throw new AgentError(failure.message, "unknown");
  });
  if (turn.signal.aborted) return;
  if (endedBy) throw new AgentError(`${command} was ended by ${endedBy}`, "unknown");
  if (exitCode === 0) return;
  if (isSignedOut) throw new AgentError(loginHint, "not_logged_in");
  throw new AgentError(`${command} exited with code ${exitCode}`, "unknown");
}
