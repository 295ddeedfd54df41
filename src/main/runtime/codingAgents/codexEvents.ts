import { basename } from "node:path";
import { pathToFileURL } from "node:url";
import type { LocalCliEvent } from "@/bridge/localCli";
import {
  asText,
  firstText,
  isJsonObject,
  type JsonObject,
  objectOf,
  parseJsonObject,
  textOf,
} from "../json";
import { withoutShell } from "../permissions/commandLine";
import { changedFiles } from "./codexFiles";
import { textsOf } from "./toolOutput";

/** What a turn has told so far, as far as it decides about what follows. */
interface CodexTurnState {
  /** The folder in which the agent works. */
  folder: string;
  /** The agent's own thread, once it is known. */
  threadId?: string;
  /** What the agent has begun and not yet ended, by its id. */
  begun: Map<unknown, JsonObject>;
  /** The threads of the helper agents that are at work. */
  helpers: Set<string>;
  /** The message or thought that is being written. */
  writing?: string;
  hasFailed?: boolean;
}

export const beginCodexTurn = (folder: string, threadId?: string): CodexTurnState => ({
  folder,
  threadId,
  begun: new Map(),
  helpers: new Set(),
});

type ToolUse = Extract<LocalCliEvent, { type: "tool-use" }>;

const OTHER_TOOLS = [
  "toolCall",
  "mcpToolCall",
  "dynamicToolCall",
  "collabAgentToolCall",
  "imageView",
  "webSearch",
];

export function extractCodexThreadId(container: JsonObject): string | undefined {
  const id = firstText(container, "threadId", "thread_id");
  return id || firstText(container.thread, "id", "sessionId") || undefined;
}

/** A call as its block shows it; null for what is no call. */
function describeCall(item: JsonObject, folder: string): Omit<ToolUse, "type" | "callId"> | null {
  const type = textOf(item.type);
  if (type === "commandExecution") {
    const command = withoutShell(textOf(item.command)).line;
    return { tool: command || type, input: { command, cwd: item.cwd } };
  }
  if (type === "fileChange") {
    const files = Object.keys(changedFiles(item, folder)).join(", ");
    return { tool: files || type, input: { changes: item.changes } };
  }
  if (!OTHER_TOOLS.includes(type)) return null;
  const input = isJsonObject(item.arguments) ? item.arguments : item;
  return { tool: firstText(item, "name", "tool", "path", "query") || type, input };
}

/** What a call has brought, or at least how it has ended. */
function outputOf(item: JsonObject): string {
  const { result, changes, exitCode, status } = item;
  const diffs = Array.isArray(changes) ? changes.map((change) => firstText(change, "diff")) : [];
  return (
    firstText(item, "aggregatedOutput", "output", "query") ||
    (isJsonObject(result) && textsOf(result.content ?? result)) ||
    firstText(item.error, "message") ||
    (status === "completed" && diffs.join("\n")) ||
    (exitCode == null ? textOf(status) : `exit ${exitCode}`)
  );
}

function mapItem(item: JsonObject, hasEnded: boolean, state: CodexTurnState): LocalCliEvent[] {
  const call = describeCall(item, state.folder);
  const callId = textOf(item.id);
  if (!call || !callId) return [];
  state.writing = undefined;
  const use: LocalCliEvent = { type: "tool-use", callId, ...call };
  if (!hasEnded) return [use];
  const result: LocalCliEvent = { type: "tool-result", callId, output: outputOf(item) };
  return state.begun.has(callId) ? [result] : [use, result];
}

/** A piece of text. One message, or one thought, is a paragraph apart from the last. */
function mapPiece(
  type: "text" | "thinking",
  { delta, itemId, summaryIndex }: JsonObject,
  state: CodexTurnState,
): LocalCliEvent[] {
  const content = textOf(delta);
  if (!content) return [];
  const writing = [type, itemId, summaryIndex].join();
  const isNext = state.writing?.startsWith(type) && state.writing !== writing;
  state.writing = writing;
  return [{ type, content: isNext ? `\n\n${content}` : content }];
}

/** An API's refusal stands in the message as JSON. */
function readableError(error: unknown): string {
  const message = firstText(error, "message");
  const refusal = objectOf(parseJsonObject(message));
  return firstText(refusal.error, "message") || firstText(refusal, "message", "detail") || message;
}

const CODEX_LOGIN_HINT =
  "如果尚未登录 Codex，请在本机终端运行 `codex login` 后重试 / If Codex is signed out, please run `codex login` in a local terminal, then retry.";

/** A turn that fails says so twice. */
function mapError(error: unknown, state: CodexTurnState): LocalCliEvent[] {
  if (error == null || state.hasFailed) return [];
  state.hasFailed = true;
  const reason = readableError(error) || asText(error);
  const isUnauthorized = /\b401\b/.test(reason);
  return [{ type: "error", content: isUnauthorized ? `${reason}\n\n${CODEX_LOGIN_HINT}` : reason }];
}

const NOT_FINISHED =
  "以下命令尚未结束，已随本轮停止；如仍需要，请在本机终端中运行。/ These commands had not finished and were stopped with this turn — if you still need them, please run them in a local terminal.";

const HELPERS_NOT_FINISHED =
  "仍在工作的子智能体已随本轮停止。/ The helper agents that were still at work were stopped with this turn.";

/** The agent has left these running, and may have promised as much. They end with it. */
function mapUnfinished({ begun, helpers }: CodexTurnState): LocalCliEvent[] {
  const commands = [...begun.values()].filter(({ type }) => type === "commandExecution");
  const lines = commands.map(({ command }) => withoutShell(textOf(command)).line).join("\n");
  const notes = [
    lines && `${NOT_FINISHED}\n\n\`\`\`sh\n${lines}\n\`\`\``,
    helpers.size > 0 && HELPERS_NOT_FINISHED,
  ];
  return notes.filter(Boolean).map((note) => ({ type: "text", content: `\n\n${note}` }));
}

function mapNotification(
  method: string,
  params: JsonObject,
  state: CodexTurnState,
): LocalCliEvent[] {
  const cliSessionId = extractCodexThreadId(params);
  const modelOf = (inner?: unknown) =>
    textOf(params.model) || firstText(inner, "model") || textOf(params.modelId) || undefined;

  switch (method) {
    case "thread/started": {
      const model = modelOf(params.thread);
      return [{ type: "status", status: "thread-started", cliSessionId, model }];
    }
    case "turn/started":
      return [{ type: "status", status: "turn-started", model: modelOf() }];
    case "item/agentMessage/delta":
      return mapPiece("text", params, state);
    case "item/reasoning/summaryTextDelta":
    case "item/reasoning/textDelta":
    case "item/reasoning/delta":
      return mapPiece("thinking", params, state);
    case "item/started": {
      const item = objectOf(params.item);
      if (item.type !== "agentMessage") return mapItem(item, false, state);
      // What the agent asks or tells the user while it goes on has no pieces to come.
      return mapPiece("text", { delta: item.text, itemId: item.id }, state);
    }
    case "item/completed": {
      const item = objectOf(params.item);
      const picture = textOf(item.savedPath);
      if (!picture) return mapItem(item, true, state);
      // Codex tells its agent that the user sees the picture already.
      const address = pathToFileURL(picture);
      const delta = `[![图片 / Picture: ${basename(picture)}](${address})](${address})`;
      return mapPiece("text", { delta, itemId: item.id }, state);
    }
    case "item/tool/call":
    case "item/toolCall": {
      const callId = firstText(params, "callId", "itemId", "id");
      const tool = firstText(params, "tool", "name") || "tool";
      const input = [params.input, params.arguments].find(isJsonObject);
      return callId ? [{ type: "tool-use", callId, tool, input }] : [];
    }
    case "item/tool/result":
    case "item/toolResult": {
      const callId = firstText(params, "callId", "itemId");
      const output = params.output ?? params.result;
      if (!callId || output === undefined) return [];
      return [{ type: "tool-result", callId, output: textsOf(output) }];
    }
    case "turn/completed": {
      const { status, error, ...turn } = objectOf(params.turn);
      const doneStatus =
        status === "failed" ? "failed" : status === "interrupted" ? "aborted" : "completed";
      return [
        ...mapError(error, state),
        ...mapUnfinished(state),
        { type: "done", doneStatus, cliSessionId, model: modelOf(turn) },
      ];
    }
    case "error":
      if (params.willRetry) {
        const detail = firstText(params.error, "additionalDetails", "message");
        return [{ type: "status", status: "retry", detail }];
      }
      return mapError(params.error ?? params, state);
    default:
      return [];
  }
}

/** The events of a reply or notification of the app server. */
export function mapCodexAppServerMessage(
  { method, params, result }: JsonObject,
  state: CodexTurnState,
): LocalCliEvent[] {
  const news = objectOf(params ?? result);
  const item = objectOf(news.item);
  const thread = extractCodexThreadId(news);
  const isOwn = !thread || !state.threadId || thread === state.threadId;
  // A helper agent works in a thread of its own, and ends turns of its own. Only what it does counts.
  if (!isOwn && method === "turn/started") state.helpers.add(thread);
  if (!isOwn && method === "turn/completed") state.helpers.delete(thread);
  if (!isOwn && !item.id) return [];
  if (!method) {
    const model = textOf(news.model) || undefined;
    return thread ? [{ type: "status", status: "rpc-result", cliSessionId: thread, model }] : [];
  }
  if (method === "item/started") state.begun.set(item.id, item);
  const events = mapNotification(textOf(method), news, state);
  if (method === "item/completed") state.begun.delete(item.id);
  return events;
}
