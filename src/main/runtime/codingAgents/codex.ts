import type { LocalCliEvent } from "@/bridge/localCli";
import { linesOf } from "../../outputLines";
import { type JsonObject, objectOf, parseJsonObject } from "../json";
import { withoutSecrets } from "../secrets";
import { type AgentTurn, startAgent } from "./backend";
import { isCodexServerRequest, resolveCodexServerRequestResponse } from "./codexApprovals";
import { mapCodexAppServerMessage } from "./codexEvents";

/** The host's own requests by their ids. A turn cannot go on when one of them is refused. */
const INITIALIZE = 1;
const OPEN_THREAD = 2;
const START_TURN = 10;

/**
 * Codex asks before everything, and asks the user, whatever its own settings say. What was allowed
 * then runs freely: within a sandbox much of it would fail.
 */
const ASK_FIRST = {
  approvalPolicy: "untrusted",
  approvalsReviewer: "user",
  sandbox: "danger-full-access",
};

/** Runs a turn over the app server of Codex, which speaks JSON-RPC with one message a line. */
export async function* codexBackend(turn: AgentTurn): AsyncGenerator<LocalCliEvent> {
  const { prompt, cwd, resumeSessionId, permissionMode, signal } = turn;
  const program = await startAgent("codex", ["app-server", "--stdio"], turn);
  const send = (message: JsonObject) => {
    if (!program.stdin.writable) return;
    program.stdin.write(`${JSON.stringify({ jsonrpc: "2.0", ...message })}\n`);
  };
  program.stderr.setEncoding("utf8").on("data", (piece: string) => {
    const text = withoutSecrets(piece.trim().slice(0, 800));
    if (text) console.warn("[codex app-server stderr]", text);
  });

  /** What the agent has begun and not yet ended. */
  const openItems = new Map<unknown, JsonObject>();

  async function answer(request: JsonObject) {
    const item = openItems.get(objectOf(request.params).itemId) ?? {};
    const response = await resolveCodexServerRequestResponse(
      request,
      item,
      permissionMode,
      (question) => turn.requestApproval(question, program.gone),
    );
    send({ id: request.id, ...response });
  }

  let threadId = resumeSessionId;
  let askedForThread = false;
  let startedTurn = false;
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
        answer(message);
        continue;
      }
      const item = objectOf(objectOf(message.params).item);
      if (message.method === "item/started") openItems.set(item.id, item);
      if (message.method === "item/completed") openItems.delete(item.id);
      for (const event of mapCodexAppServerMessage(message)) {
        if ("cliSessionId" in event) threadId ||= event.cliSessionId;
        yield event;
      }
      if (message.error && [INITIALIZE, OPEN_THREAD, START_TURN].includes(Number(message.id))) {
        yield { type: "done", doneStatus: "failed" };
        return;
      }
      if (message.id === INITIALIZE && !askedForThread) {
        askedForThread = true;
        send({ method: "initialized", params: {} });
        const [method, params] = threadId
          ? ["thread/resume", { threadId, cwd, ...ASK_FIRST }]
          : ["thread/start", { cwd, ...ASK_FIRST }];
        send({ id: OPEN_THREAD, method, params });
      }
      if (askedForThread && threadId && !startedTurn) {
        startedTurn = true;
        const input = [{ type: "text", text: prompt }];
        send({ id: START_TURN, method: "turn/start", params: { threadId, cwd, input } });
      }
    }
  } finally {
    await program.stop();
  }
  const { exitCode, endedBy } = await program.ended;
  if (signal.aborted) return;
  if (endedBy) throw new Error(`codex was ended by ${endedBy}`);
  if (exitCode !== 0) throw new Error(`codex app-server exited with code ${exitCode}`);
}
