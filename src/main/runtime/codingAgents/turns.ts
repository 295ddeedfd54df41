import { existsSync } from "node:fs";
import { mkdir, stat } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import type { LocalCliEvent, LocalCliProvider } from "@/bridge/localCli";
import { replaceFile } from "../../files";
import { type Invocation, type RunTool, textArgument } from "../calls/invocation";
import { requestRendererApproval } from "../permissions/approvals";
import { failureText } from "../secrets";
import { resolveWorkspace, type SessionKey } from "../sessionSlots";
import { assertInsideRoot } from "../workspace/containment";
import { type AgentBackend, AgentError, type AgentTurn, ConversationLost } from "./backend";
import { claudeBackend } from "./claude";
import { codexBackend } from "./codex";
import { cursorBackend } from "./cursor";
import { startTurnReport } from "./turnReport";

const LOCAL_CLI_BRIEF_REL_PATH = ".zavik/local-cli/brief.md";
const IGNORED_REL_PATH = ".zavik/.gitignore";

/** Where to write a file of the client's own. If it is a link, that gives way, not the file behind it. */
async function ownPlace(folder: string, path: string) {
  const place = await assertInsideRoot(folder, join(folder, dirname(path)));
  return join(place, basename(path));
}

const backends: Record<LocalCliProvider, AgentBackend> = {
  claude: claudeBackend,
  codex: codexBackend,
  cursor: cursorBackend,
};

/** What ends each running turn, by the id of its call. */
const activeRuns = new Map<string, AbortController>();

/** Fulfilled when the agent of a chat session's last turn has ended. */
const lastAgents = new Map<SessionKey, Promise<void>>();

/**
 * Where a turn works, and under which rules. A folder that the call names has to lie in the one
 * that the user chose for this very chat; only a call that names none may borrow another chat's.
 */
async function resolveTurnWorkspace(invocation: Invocation, session: SessionKey) {
  const named = textArgument(invocation, "cwd");
  const workspace = resolveWorkspace(session, named === undefined);
  const { workspaceRoot } = workspace;
  const folder = named ?? workspaceRoot ?? "";
  if (!folder.trim()) throw new Error("cwd is required");
  const found = await stat(folder).catch(() => null);
  if (!found?.isDirectory()) {
    throw new Error(`找不到工作目录 / The working folder does not exist: ${folder}`);
  }
  return {
    cwd: await assertInsideRoot(workspaceRoot ?? folder, folder),
    permissionMode: () => workspace.permissionMode,
  };
}

/**
 * Leaves the prompt in the working folder, where people can look it up if it can be written to, but
 * not in what they commit.
 */
async function writeLocalCliBrief(folder: string, prompt: string) {
  const path = await ownPlace(folder, LOCAL_CLI_BRIEF_REL_PATH);
  const ignored = await ownPlace(folder, IGNORED_REL_PATH);
  try {
    await mkdir(dirname(path), { recursive: true });
    await replaceFile(path, prompt);
    if (!existsSync(ignored)) await replaceFile(ignored, "*\n");
  } catch (error) {
    console.warn("[local-cli] brief not written", failureText(error));
  }
}

const CONVERSATION_LOST =
  "之前的对话在这台电脑上已找不到，以下是新的对话。/ The earlier conversation is no longer on this computer; this is a new one.";

/** A conversation that the agent no longer has is gone on with in a new one. */
async function* runBackend(backend: AgentBackend, turn: AgentTurn): AsyncGenerator<LocalCliEvent> {
  try {
    yield* backend(turn);
  } catch (failure) {
    if (!(failure instanceof ConversationLost)) throw failure;
    yield { type: "text", content: `${CONVERSATION_LOST}\n\n` };
    yield* backend({ ...turn, resumeSessionId: undefined });
  }
}

const NO_ANSWER =
  "本机 CLI 没有回答就结束了，请在本机终端运行它查看原因。/ The coding agent ended without an answer — please run it in a local terminal to see why.";

/**
 * Runs an agent until its turn is done and it has ended. Nothing is read any more of one that is
 * stopped.
 */
async function runAgent(
  provider: string,
  turn: AgentTurn,
  tell: (event: LocalCliEvent) => Promise<void>,
) {
  if (!Object.hasOwn(backends, provider)) throw new Error(`Unknown coding agent: ${provider}`);
  const backend = backends[provider as LocalCliProvider];
  await writeLocalCliBrief(turn.cwd, turn.prompt);
  let isAnswered = false;
  for await (const event of runBackend(backend, turn)) {
    if (turn.signal.aborted) break;
    await tell(event);
    if (event.type === "done") return;
    isAnswered ||= event.type !== "log" && event.type !== "status";
  }
  if (!isAnswered && !turn.signal.aborted) throw new AgentError(NO_ANSWER, "unknown");
  await tell({ type: "done", doneStatus: turn.signal.aborted ? "aborted" : "completed" });
}

/**
 * Runs a turn, once the agent of the chat's last one has ended, and answers its outcome. Whatever
 * happens, "done" is told last. A sign-out ends the agent, which would ask somebody else.
 */
export const runLocalCliTurn: RunTool = async (invocation) => {
  const { requestId, stopped, signedOut } = invocation;
  const session = textArgument(invocation, "sessionId") ?? invocation.sessionId;
  const run = new AbortController();
  const signal = AbortSignal.any([run.signal, stopped, signedOut]);
  const report = startTurnReport(invocation, signal);

  async function work(lastAgent?: Promise<void>) {
    await lastAgent;
    try {
      signal.throwIfAborted();
      const turn: AgentTurn = {
        ...(await resolveTurnWorkspace(invocation, session)),
        prompt: textArgument(invocation, "prompt") ?? "",
        resumeSessionId: textArgument(invocation, "cliSessionId"),
        signal,
        requestApproval: (question, gone) =>
          requestRendererApproval(
            { ...question, sessionId: session },
            invocation.scope,
            AbortSignal.any([signal, gone]),
          ),
      };
      await runAgent(textArgument(invocation, "provider") ?? "claude", turn, report.tell);
    } catch (error) {
      const errorCode = error instanceof AgentError ? error.errorCode : undefined;
      if (!signal.aborted) report.tell({ type: "error", content: failureText(error), errorCode });
      report.tell({ type: "done", doneStatus: signal.aborted ? "aborted" : "failed" });
    }
  }

  activeRuns.set(requestId, run);
  try {
    lastAgents.set(session, work(lastAgents.get(session)));
    // Some agents take seconds to end when they are done. Only the next one waits for that.
    return await report.finish();
  } finally {
    activeRuns.delete(requestId);
  }
};

export const abortLocalCliTurn: RunTool = async (invocation) => {
  activeRuns.get(textArgument(invocation, "requestId")?.trim() ?? "")?.abort();
  return "aborted";
};
