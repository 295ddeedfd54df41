import type { Card, Message, MessagePart, ToolPart } from "../store/chat";

/** One event of the chat stream, as the AI SDK defines them. */
export type Chunk =
  | { type: "start"; messageMetadata: object }
  | { type: "start-step" | "finish-step" | "abort" }
  | { type: "text-start" | "reasoning-start" | "text-end" | "reasoning-end"; id: string }
  | { type: "text-delta" | "reasoning-delta"; id: string; delta: string }
  | {
      type: "tool-input-available";
      toolCallId: string;
      toolName: string;
      input: object;
      dynamic: true;
    }
  | { type: "tool-approval-request"; toolCallId: string; approvalId: string }
  | { type: "tool-output-available"; toolCallId: string; output: unknown; dynamic: true }
  | { type: "tool-output-error"; toolCallId: string; errorText: string; dynamic: true }
  | { type: "tool-output-denied"; toolCallId: string }
  | { type: "data-zavik-structured-card"; id: string; data: Card }
  | { type: "error"; errorText: string }
  | { type: "finish"; finishReason: "stop" };

/** Writes the stored message along, so that a reader always finds what was streamed so far. */
export function applyChunk(message: Message, chunk: Chunk): void {
  message.parts ??= [];
  const { parts } = message;
  switch (chunk.type) {
    case "text-start":
      parts.push({ type: "text", text: "" });
      return;
    case "reasoning-start":
      parts.push({ type: "reasoning", text: "" });
      return;
    case "text-delta":
    case "reasoning-delta": {
      const open = parts.at(-1);
      if (open?.type === "text" || open?.type === "reasoning") open.text += chunk.delta;
      return;
    }
    case "tool-input-available": {
      const { toolCallId, toolName, input } = chunk;
      parts.push({ type: "dynamic-tool", toolCallId, toolName, input, state: "input-available" });
      return;
    }
    case "tool-approval-request":
      changeTool(parts, chunk.toolCallId, {
        state: "approval-requested",
        approval: { id: chunk.approvalId },
      });
      return;
    case "tool-output-available":
      changeTool(parts, chunk.toolCallId, { state: "output-available", output: chunk.output });
      return;
    case "tool-output-error":
      changeTool(parts, chunk.toolCallId, { state: "output-error", errorText: chunk.errorText });
      return;
    case "tool-output-denied":
      changeTool(parts, chunk.toolCallId, { state: "output-denied" });
      return;
    case "data-zavik-structured-card": {
      const index = parts.findIndex((part) => part.type === chunk.type && part.id === chunk.id);
      parts.splice(index < 0 ? parts.length : index, index < 0 ? 0 : 1, chunk);
    }
  }
}

function changeTool(parts: MessagePart[], toolCallId: string, change: Partial<ToolPart>): void {
  const tool = parts.find((part) => part.type === "dynamic-tool" && part.toolCallId === toolCallId);
  if (tool) Object.assign(tool, change);
}

/** What a stopped turn leaves open is closed: nobody will answer the question or run the tool. */
export function closeOpenTools(message: Message): void {
  for (const part of message.parts ?? []) {
    if (part.type !== "dynamic-tool") continue;
    if (part.state === "approval-requested") part.state = "output-denied";
    if (part.state === "input-available") {
      Object.assign(part, { state: "output-error", errorText: "已停止" });
    }
  }
}
