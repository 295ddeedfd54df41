import type { LocalCliEvent } from "@/bridge/localCli";
import { firstText, isJsonObject, type JsonObject, objectOf, textOf } from "../json";

function isIgnoredCodexMethod(method: string): boolean {
  return (
    /^(remoteControl|mcpServer|account|thread\/tokenUsage)\//.test(method) ||
    method === "thread/status/changed" ||
    method === "turn/diff/updated"
  );
}

function extractCodexThreadId(container: JsonObject): string | undefined {
  const id = firstText(container, "threadId", "thread_id");
  return id || firstText(container.thread, "id", "sessionId") || undefined;
}

function mapCompletedItem(params: JsonObject): LocalCliEvent[] {
  const item = objectOf(params.item);
  const type = textOf(item.type);
  const callId = textOf(item.id) || textOf(params.itemId);
  if (!callId || !["commandExecution", "toolCall", "mcpToolCall"].includes(type)) return [];
  const tool = firstText(item, "name", "tool", "command") || type;
  const use: LocalCliEvent = { type: "tool-use", callId, tool, input: item };
  const exit = item.exitCode == null ? "" : `exit ${item.exitCode}`;
  const output = firstText(item, "aggregatedOutput", "output") || exit;
  return output ? [use, { type: "tool-result", callId, output }] : [use];
}

function mapNotification(method: string, params: JsonObject): LocalCliEvent[] {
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
    case "item/agentMessage/delta": {
      const content = textOf(params.delta);
      return content ? [{ type: "text", content }] : [];
    }
    case "item/reasoning/textDelta":
    case "item/reasoning/delta": {
      const content = textOf(params.delta);
      return content ? [{ type: "thinking", content }] : [];
    }
    case "item/completed":
      return mapCompletedItem(params);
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
      const hasText = typeof params.output === "string";
      if (!callId || (!hasText && params.result === undefined)) return [];
      const output = hasText ? textOf(params.output) : JSON.stringify(params.result);
      return [{ type: "tool-result", callId, output }];
    }
    case "turn/completed":
      return [{ type: "done", doneStatus: "completed", cliSessionId, model: modelOf(params.turn) }];
    case "error": {
      const content = firstText(params, "message", "error") || JSON.stringify(params);
      return [{ type: "error", content }];
    }
    default:
      return [];
  }
}

/** The events of a reply or notification of the app server. */
export function mapCodexAppServerMessage(message: JsonObject): LocalCliEvent[] {
  const { error, result } = message;
  if (error) {
    return [{ type: "error", content: firstText(error, "message") || JSON.stringify(error) }];
  }
  const method = textOf(message.method);
  if (method) {
    return isIgnoredCodexMethod(method) ? [] : mapNotification(method, objectOf(message.params));
  }
  const cliSessionId = extractCodexThreadId(objectOf(result));
  return cliSessionId ? [{ type: "status", status: "rpc-result", cliSessionId }] : [];
}
