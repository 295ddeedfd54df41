import { existsSync } from "node:fs";
import { join } from "node:path";
import type { LocalCliEvent } from "@/bridge/localCli";
import { linesOf } from "../../programs/outputLines";
import { firstText, type JsonObject, objectOf, parseJsonObject } from "../json";
import { withoutSecrets } from "../secrets";
import { AgentError, type AgentTurn, ConversationLost, startAgent } from "./backend";
import { isCodexServerRequest, resolveCodexServerRequestResponse } from "./codexApprovals";
import { beginCodexTurn, extractCodexThreadId, mapCodexAppServerMessage } from "./codexEvents";
import { askAboutTools } from "./codexTools";
import { repositoryFolders } from "./repositoryFolders";

/** The ids of the requests that lead to a turn. Those of all others follow. */
const INITIALIZE = 1;
const OPEN_THREAD = 2;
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
 * What Codex does without here. A running command could be written to in its terminal, and what is
 * written asks nobody: a shell would take any further command. Hooks may answer a question before the
 * user does. For a goal Codex works on by itself when the turn is over and nobody sees it.
 */
const DENIED = ["unified_exec_tty", "hooks", "goals"].flatMap((feature) => [
  "-c",
  `features.${feature}=false`,
]);

/**
 * A repository may bring rules by which Codex runs commands unasked, wherever its user trusts the folder.
 * There it goes by the user's own settings alone.
 */
function limitsIn(workingFolder: string): string[] {
  const own = repositoryFolders(workingFolder) ?? [workingFolder];
  if (!own.some((folder) => existsSync(join(folder, ".codex/rules")))) return [];
  const untrusted = own.map((folder) => `${JSON.stringify(folder)}={trust_level="untrusted"}`);
  return ["-c", `projects={${untrusted.join()}}`];
}

/** Codex tells of the end of its turn. One that somebody asks to end meanwhile ends as if all were well. */
const CUT_OFF =
  "Codex 没有完成本轮就结束了，请在本机终端运行它查看原因。/ Codex ended before its turn was done — please run it in a local terminal to see why.";

function describeRefusal(error: unknown): Error {
  const reason = firstText(error, "message") || JSON.stringify(error);
  return /no rollout found/i.test(reason) ? new ConversationLost() : new AgentError(reason);
}

/** Runs a turn over the app server of Codex, which speaks JSON-RPC with one message a line. */
export async function* codexBackend(turn: AgentTurn): AsyncGenerator<LocalCliEvent> {
  const { prompt, cwd, resumeSessionId, signal } = turn;
  const args = ["app-server", ...DENIED, ...limitsIn(cwd), "--stdio"];
  const program = await startAgent("codex", args, turn);
  const send = (message: JsonObject) => {
    if (!program.stdin.writable) return;
    program.stdin.write(`${JSON.stringify({ jsonrpc: "2.0", ...message })}\n`);
  };
  program.stderr.setEncoding("utf8").on("data", (piece: string) => {
    const text = withoutSecrets(piece.trim().slice(0, 800));
    if (text) console.warn("[codex app-server stderr]", text);
  });

  const state = beginCodexTurn(cwd, resumeSessionId);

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

  /** Who waits for a reply, by the id of its request. */
  const waiting = new Map<unknown, (reply: JsonObject) => void>();
  let lastId = START_TURN;
  const ask = async (method: string, params: JsonObject, id = ++lastId) => {
    send({ id, method, params });
    const { error, result } = await new Promise<JsonObject>((hear) => waiting.set(id, hear));
    if (error) throw describeRefusal(error);
    return objectOf(result);
  };

  async function begin() {
    const clientInfo = { name: "zavik-desktop", version: "0.1.0" };
    await ask("initialize", { clientInfo }, INITIALIZE);
    send({ method: "initialized", params: {} });
    const config = await askAboutTools(ask, cwd);
    // Without its turns, which get longer than any line that is read.
    const [method, thread] = resumeSessionId
      ? ["thread/resume", { threadId: resumeSessionId, excludeTurns: true }]
      : ["thread/start", {}];
    const opened = await ask(method, { ...thread, cwd, config }, OPEN_THREAD);
    state.threadId = extractCodexThreadId(opened) ?? state.threadId;
    const input = [{ type: "text", text: prompt }];
    const { threadId } = state;
    await ask("turn/start", { threadId, cwd, input, ...ASK_FIRST }, START_TURN);
  }

  let failure: unknown;
  const fail = (error: unknown) => {
    failure ??= error;
    void program.stop();
  };
  begin().catch(fail);
  try {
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
        answer(message).catch(fail);
        continue;
      }
      yield* mapCodexAppServerMessage(message, state);
      if (!message.method) waiting.get(message.id)?.(message);
    }
  } finally {
    await program.stop();
  }
  const { exitCode, endedBy } = await program.ended;
  if (signal.aborted) return;
  if (failure) throw failure;
  if (endedBy) throw new Error(`codex was ended by ${endedBy}`);
  if (exitCode !== 0) throw new Error(`codex app-server exited with code ${exitCode}`);
  throw new AgentError(CUT_OFF, "unknown");
}
