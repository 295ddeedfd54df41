import type { LocalCliEvent } from "@/bridge/localCli";
import type { UiMessage, UiMessagePart } from "@/renderer/messages/chatMessage";
import { extentOf } from "../conversation/messageExtent";

/** What a coding agent has said in the running turn, long before the service has stored it. */
export interface LocalCliPreviewBuffer {
  /** The id under which the host reports the turn's events. */
  requestId: string;
  /** The id that the answer will have at the service. */
  messageId: string;
  createdAt: string;
  parts: UiMessagePart[];
  model?: string;
  /** What holds the agent up, until it goes on. */
  notice?: string;
  /** The agent is at work, and the host will tell of its end. */
  isWorking: boolean;
}

export const createLocalCliPreviewBuffer = (
  requestId: string,
  messageId?: string,
): LocalCliPreviewBuffer => ({
  requestId,
  messageId: messageId?.trim() || `local-cli-preview-${requestId}`,
  createdAt: new Date().toISOString(),
  parts: [],
  isWorking: false,
});

function withText(parts: UiMessagePart[], type: "text" | "reasoning", text: string) {
  const last = parts.at(-1);
  if (last?.type !== type) return [...parts, { type, text }];
  return parts.with(-1, { type, text: last.text + text });
}

function withResult(parts: UiMessagePart[], toolCallId: string, output: string) {
  const index = parts.findIndex(
    (part) => part.type === "dynamic-tool" && part.toolCallId === toolCallId,
  );
  const call = parts[index];
  const { toolName, input } =
    call?.type === "dynamic-tool" ? call : { toolName: "tool", input: {} };
  const finished: UiMessagePart = {
    type: "dynamic-tool",
    toolCallId,
    toolName,
    input,
    state: "output-available",
    output,
  };
  return call ? parts.with(index, finished) : [...parts, finished];
}

function withEvent(parts: UiMessagePart[], event: LocalCliEvent): UiMessagePart[] {
  switch (event.type) {
    case "text":
      return withText(parts, "text", event.content);
    case "thinking":
      return withText(parts, "reasoning", event.content);
    case "error":
      return [...parts, { type: "text", text: event.content || "CLI error" }];
    case "tool-use": {
      const { callId, tool, input = {} } = event;
      const toolCallId = callId || `preview-call-${parts.length}`;
      const state = "input-available";
      return [
        ...parts,
        { type: "dynamic-tool", toolCallId, toolName: tool || "tool", input, state },
      ];
    }
    case "tool-result":
      return event.callId ? withResult(parts, event.callId, event.output) : parts;
    default:
      return parts;
  }
}

export function applyLocalCliPreviewEvent(
  preview: LocalCliPreviewBuffer,
  event: LocalCliEvent,
): LocalCliPreviewBuffer {
  const model = ("model" in event && event.model?.trim()) || preview.model;
  const notice = event.type === "status" ? event.detail : undefined;
  const parts = withEvent(preview.parts, event);
  return { ...preview, parts, model, notice, isWorking: event.type !== "done" };
}

/** Shows the running turn's answer as the agent has given it, until the service says as much. */
export function overlayLocalCliPreview(
  transcript: UiMessage[],
  preview: LocalCliPreviewBuffer | null,
): UiMessage[] {
  if (!preview) return transcript;
  const { messageId, createdAt, parts, model, notice: cliNotice } = preview;
  const index = transcript.findLastIndex(({ role }) => role !== "system");
  const last = transcript[index];
  if (last?.role !== "assistant") {
    const metadata = { createdAt, cliModel: model, cliNotice };
    return [...transcript, { id: messageId, role: "assistant", parts, metadata }];
  }
  const isAhead = extentOf(preview) > extentOf(last);
  const metadata = { ...last.metadata, cliModel: last.metadata?.cliModel ?? model, cliNotice };
  return transcript.with(index, { ...last, parts: isAhead ? parts : last.parts, metadata });
}
