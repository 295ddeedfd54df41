import type { LocalCliEvent } from "@/bridge/localCli";
import { linesOf } from "../../outputLines";
import { firstText, type JsonObject, objectOf, parseJsonObject } from "../json";
import { withoutSecrets } from "../secrets";
import { AgentError, type AgentTurn, ConversationLost, startAgent } from "./backend";
import { isCodexServerRequest, resolveCodexServerRequestResponse } from "./codexApprovals";
import { type CodexTurnState, extractCodexThreadId, mapCodexAppServerMessage } from "./codexEvents";

/** The host's own requests by their ids. A turn cannot go on when one of them is refused. */
const INITIALIZE = 1;
const OPEN_THREAD = 2;
const READ_CONFIG = 3;
const START_TURN = 10;

/**
 * Codex asks before everything, and asks the user, whatever its own settings say. Only the commands
 * that its user has allowed for ever in a terminal run unasked: no setting takes these rules away. What
 * was allowed then runs freely: within a sandbox much of it would fail. This goes with the turn, since
 * a thread that begins so makes Codex trust the folder for good, and start what that has set up.
 */
const ASK_FIRST = {
  approvalPolicy: "untrusted",
  approvalsReviewer: "user",
  sandboxPolicy: { type: "dangerFullAccess" },
};

/**
 * A running command could be written to, and what is written asks nobody: a shell would take any
 * further command. Without a terminal a command's input is closed.
 */
const NO_TERMINALS = ["-c", "features.unified_exec_tty=false"];

const PROMPT = { default_tools_approval_mode: "prompt" };

const forEachOf = (group: unknown, settings: (one: JsonObject) => JsonObject): JsonObject =>
  Object.fromEntries(
    Object.entries(objectOf(group)).map(([id, one]) => [id, settings(objectOf(one))]),
  );

/**
 * Codex would ask only about those tools of MCP servers, and of the apps that its user has connected
 * to ChatGPT, of which these themselves say that they do harm. This has it ask about each, so that the
 * same rule decides as for everybody else.
 */
function askAboutTools(config: JsonObject): JsonObject {
  const askFirst = ({ tools, links }: JsonObject) => ({
    ...PROMPT,
    tools: forEachOf(tools, () => ({ approval_mode: "prompt" })),
    ...(links != null && { links: forEachOf(links, () => PROMPT) }),
  });
  const askServers = (settings: JsonObject) => ({
    mcp_servers: forEachOf(settings.mcp_servers, askFirst),
  });
  return {
    ...askServers(config),
    apps: { ...forEachOf(config.apps, askFirst), _default: PROMPT },
    plugins: forEachOf(config.plugins, askServers),
  };
}

function describeRefusal(error: unknown): Error {
  const reason = firstText(error, "message") || JSON.stringify(error);
  return /no rollout found/i.test(reason) ? new ConversationLost() : new AgentError(reason);
}

/** Runs a turn over the app server of Codex, which speaks JSON-RPC with one message a line. */
export async function* codexBackend(turn: AgentTurn): AsyncGenerator<LocalCliEvent> {
  const { prompt, cwd, resumeSessionId, signal } = turn;
  const program = await startAgent("codex", ["app-server", ...NO_TERMINALS, "--stdio"], turn);
  const send = (message: JsonObject) => {
    if (!program.stdin.writable) return;
    program.stdin.write(`${JSON.stringify({ jsonrpc: "2.0", ...message })}\n`);
  };
  program.stderr.setEncoding("utf8").on("data", (piece: string) => {
    const text = withoutSecrets(piece.trim().slice(0, 800));
    if (text) console.warn("[codex app-server stderr]", text);
  });

  const state: CodexTurnState = { folder: cwd, begun: new Map() };

  async function answer(request: JsonObject) {
    const item = state.begun.get(objectOf(request.params).itemId) ?? {};
    const response = await resolveCodexServerRequestResponse(
      request,
      cwd,
      item,
      turn.permissionMode(),
      (question) => turn.requestApproval(question, program.gone),
    );
    send({ id: request.id, ...response });
  }

  let threadId = resumeSessionId;

  /** Takes the exchange a step further once the last one has been answered. */
  function goOn(answered: unknown, result: JsonObject) {
    if (answered === INITIALIZE) {
      send({ method: "initialized", params: {} });
      send({ id: READ_CONFIG, method: "config/read", params: { cwd } });
    } else if (answered === READ_CONFIG) {
      const [method, thread] = resumeSessionId
        ? ["thread/resume", { threadId: resumeSessionId }]
        : ["thread/start", {}];
      const config = askAboutTools(objectOf(result.config));
      send({ id: OPEN_THREAD, method, params: { ...thread, cwd, config } });
    } else if (answered === OPEN_THREAD) {
      const input = [{ type: "text", text: prompt }];
      const params = { threadId, cwd, input, ...ASK_FIRST };
      send({ id: START_TURN, method: "turn/start", params });
    }
  }

  try {
    const clientInfo = { name: "zavik-desktop", version: "0.1.0" };
    send({ id: INITIALIZE, method: "initialize", params: { clientInfo } });
    for await (const line of linesOf(program.stdout)) {
      const message = parseJsonObject(line);
      if (!message) {
        // The last words of a program that has died.
        const isCutOff = !line.endsWith("\n") && line.trim();
        if (isCutOff) yield { type: "log", content: line.trim() };
        continue;
      }
      if (isCodexServerRequest(message)) {
        // Other questions and events go on while the user thinks about this one.
        void answer(message);
        continue;
      }
      if (message.error) throw describeRefusal(message.error);
      const { method, id } = message;
      const params = objectOf(message.params ?? message.result);
      const item = objectOf(params.item);
      if (method === "item/started") state.begun.set(item.id, item);
      const about = extractCodexThreadId(params);
      if (about && (!threadId || id === OPEN_THREAD)) threadId = about;
      // A helper agent works in a thread of its own, and ends turns of its own. Only what it does counts.
      if (!about || about === threadId || item.id) yield* mapCodexAppServerMessage(message, state);
      if (method === "item/completed") state.begun.delete(item.id);
      if (!method) goOn(id, params);
    }
  } finally {
    await program.stop();
  }
  const { exitCode, endedBy } = await program.ended;
  if (signal.aborted) return;
  if (endedBy) throw new Error(`codex was ended by ${endedBy}`);
  if (exitCode !== 0) throw new Error(`codex app-server exited with code ${exitCode}`);
}
