import type { DynamicToolUIPart, ToolUIPart, UIMessage } from "ai";
import type { StructuredCard } from "./cards/structuredCards";

export interface ChatMessageMetadata {
  createdAt?: string;
  /** "streaming" while the service writes the message; a live answer has none. */
  streamStatus?: string;
  /** The model of the coding agent that has answered. */
  cliModel?: string;
  /** What holds the coding agent up at the moment. */
  cliNotice?: string;
  /** The turn that has written the message; known only where it was streamed. */
  runId?: string;
}

/** A message as a conversation holds it: the AI SDK's own form. */
export type UiMessage = UIMessage<ChatMessageMetadata, { "zavik-structured-card": StructuredCard }>;
export type UiMessagePart = UiMessage["parts"][number];

export type ToolPart = DynamicToolUIPart | ToolUIPart;

export function isToolPart(part: UiMessagePart): part is ToolPart {
  return part.type === "dynamic-tool" || part.type.startsWith("tool-");
}

export function toolNameOf(part: ToolPart) {
  return part.type === "dynamic-tool" ? part.toolName : part.type.slice("tool-".length);
}

/** A call runs until it has a result, an error or a refusal. */
export function isIncompleteToolPart({ state }: ToolPart) {
  return !state.startsWith("output-");
}

/** Whether an answer has more to show than what the agent thinks. */
export function messageHasVisibleAssistantBody({ parts }: UiMessage) {
  return parts.some(
    (part) =>
      (part.type === "text" && part.text.trim() !== "") ||
      part.type === "file" ||
      part.type.startsWith("data-") ||
      isToolPart(part),
  );
}

export function messageHasRunningTool({ parts }: UiMessage) {
  return parts.some((part) => isToolPart(part) && isIncompleteToolPart(part));
}

export function countUiToolParts(messages: UiMessage[]) {
  return messages.flatMap(({ parts }) => parts).filter(isToolPart).length;
}
