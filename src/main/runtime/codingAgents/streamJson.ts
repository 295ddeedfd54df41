import type { LocalCliEvent } from "@/bridge/localCli";
import { isJsonObject, type JsonObject, objectOf, textOf } from "../json";
import { textsOf } from "./toolOutput";

/** What a turn has shown so far, as far as it decides about the records to come. */
interface StreamJsonState {
  /** Text has arrived in pieces, so the complete message that follows must not repeat it. */
  sawPartialText: boolean;
}

const logOf = (record: JsonObject): LocalCliEvent => ({
  type: "log",
  content: JSON.stringify(record),
});

/** What the program says by itself comes from no model, but from one called "<synthetic>". */
const modelOf = ({ model }: JsonObject) =>
  /^[^<]/.test(textOf(model)) ? textOf(model) : undefined;
const sessionOf = (record: JsonObject) => textOf(record.session_id) || undefined;

function mapContentBlock(block: JsonObject, skipText: boolean): LocalCliEvent[] {
  switch (block.type) {
    case "text":
      if (skipText || typeof block.text !== "string") return [];
      return [{ type: "text", content: block.text }];
    case "thinking": {
      const content = block.thinking ?? block.text;
      if (skipText || typeof content !== "string") return [];
      return [{ type: "thinking", content }];
    }
    case "tool_use": {
      const [callId, tool] = [textOf(block.id), textOf(block.name)];
      if (!callId || !tool) return [];
      const input = isJsonObject(block.input) ? block.input : undefined;
      return [{ type: "tool-use", callId, tool, input }];
    }
    case "tool_result": {
      const { tool_use_id: callId, content } = block;
      if (typeof callId !== "string" || !callId || content === undefined) return [];
      return [{ type: "tool-result", callId, output: textsOf(content) }];
    }
    default:
      return [];
  }
}

function mapMessageContent(message: unknown, skipText: boolean): LocalCliEvent[] {
  const { content, ...about } = objectOf(message);
  if (!Array.isArray(content)) return [];
  const events = content.flatMap((block) => mapContentBlock(objectOf(block), skipText));
  const model = modelOf(about);
  return model ? [{ type: "status", status: "assistant-model", model }, ...events] : events;
}

/** What a helper agent has answered, without the words for the model around it. */
function withoutHandBack({ message, tool_use_result: result }: JsonObject): unknown {
  const { content } = objectOf(message);
  const { agentId, content: answer } = objectOf(result);
  if (!agentId || !answer || !Array.isArray(content)) return message;
  return { content: content.map((block) => ({ ...objectOf(block), content: answer })) };
}

/** Cursor Agent marks its partial messages and sends their text again when it flushes them. */
function repeatsText(record: JsonObject, state: StreamJsonState): boolean {
  if (!("timestamp_ms" in record || "model_call_id" in record)) return state.sawPartialText;
  const isPiece = !record.model_call_id && record.timestamp_ms != null;
  if (isPiece) state.sawPartialText = true;
  return !isPiece;
}

function mapStreamEventRecord(record: JsonObject): LocalCliEvent[] {
  const inner = isJsonObject(record.event) ? record.event : record;
  const delta = objectOf(inner.delta);
  let [text, thinking] = ["", ""];
  if (inner.type === "text_delta") {
    text = textOf(inner.text) || textOf(delta.text);
  } else if (inner.type === "content_block_delta") {
    if (delta.type === "text_delta" || delta.type === "text") {
      text = textOf(delta.text) || textOf(delta.content);
    } else if (delta.type === "thinking_delta" || delta.type === "thinking") {
      thinking = textOf(delta.thinking) || textOf(delta.text);
    }
  }
  if (text) return [{ type: "text", content: text }];
  return thinking ? [{ type: "thinking", content: thinking }] : [];
}

function describeRetry({ error, error_status, attempt, max_retries }: JsonObject): string {
  const reason = [error_status, textOf(error).replaceAll("_", " ")].filter(Boolean).join(" ");
  return `${reason} (${attempt}/${max_retries})`;
}

/** The events of one record that Claude Code or Cursor Agent has written. */
export function mapStreamJsonRecord(record: JsonObject, state: StreamJsonState): LocalCliEvent[] {
  switch (record.type) {
    case "user":
      return mapMessageContent(withoutHandBack(record), true);
    case "assistant":
      if (record.error) {
        return [{ type: "error", content: textsOf(objectOf(record.message).content) }];
      }
      return mapMessageContent(record.message, repeatsText(record, state));
    case "stream_event": {
      const events = mapStreamEventRecord(record);
      if (events.length) state.sawPartialText = true;
      return events;
    }
    case "result": {
      // The program has told the model of a task that was lost; the user's question comes next.
      if (objectOf(record.origin).kind === "task-notification") return [];
      state.sawPartialText = false;
      const failed = record.subtype === "error" || record.is_error === true;
      const errors = failed && Array.isArray(record.errors) ? record.errors.map(textOf) : [];
      return [
        ...errors.map((content): LocalCliEvent => ({ type: "error", content })),
        {
          type: "done",
          doneStatus: failed ? "failed" : "completed",
          cliSessionId: sessionOf(record),
          model: modelOf(record),
        },
      ];
    }
    case "system":
      return [
        {
          type: "status",
          status: textOf(record.subtype) || textOf(record.status) || "system",
          detail: record.subtype === "api_retry" ? describeRetry(record) : undefined,
          cliSessionId: sessionOf(record),
          model: modelOf(record),
        },
      ];
    case "error": {
      const content =
        textOf(objectOf(record.error).message) || textOf(record.message) || textOf(record.content);
      return [{ type: "error", content: content || JSON.stringify(record) }];
    }
    default:
      return [logOf(record)];
  }
}
