import type { StoredChatMessage } from "@/renderer/client/chats/chatSessions";
import {
  ifText,
  recordOrNull,
  recordsOf,
  type ServiceRecord,
  trimmedText,
} from "@/renderer/client/serviceRecords";
import type { ChatMessageMetadata, UiMessage, UiMessagePart } from "./chatMessage";

/** The texts without which a part cannot be drawn. */
const neededTexts: Record<string, string[]> = {
  text: ["text"],
  reasoning: ["text"],
  file: ["url"],
  "dynamic-tool": ["toolCallId", "toolName", "state"],
  tool: ["toolCallId", "state"],
  data: [],
};

const textPart = (text: unknown) => ({ type: "text", text });

const isTool = ({ type }: ServiceRecord) => /^(dynamic-tool$|tool-)/.test(String(type));

/** A line that a coding agent has written for its own log. */
const isLogPart = ({ metadata }: ServiceRecord) => !!recordOrNull(metadata)?.localCliLog;

function isShown(part: ServiceRecord) {
  const type = trimmedText(part.type);
  const needed = neededTexts[type] ?? neededTexts[type.split("-", 1)[0] ?? ""];
  const isWhole = needed?.every((name) => typeof part[name] === "string");
  return isWhole && !isLogPart(part) && type !== "data-zavik-text-role";
}

const shownParts = (saved: unknown) => recordsOf(saved).filter(isShown);

/** The first of the two fields that holds parts. */
function savedParts({ parts, content }: StoredChatMessage) {
  return [parts, content].find((saved) => Array.isArray(saved) && saved.length > 0);
}

function isLogOnly(message: StoredChatMessage) {
  const saved = recordsOf(savedParts(message));
  return saved.length > 0 && saved.every(isLogPart);
}

function contentAsString({ content }: StoredChatMessage) {
  if (typeof content === "string") return content;
  const texts = shownParts(content).filter(({ type }) => type === "text");
  return texts.map(({ text }) => text).join("");
}

function textSteps(metadata: ServiceRecord) {
  return recordsOf(metadata.textSteps)
    .filter(({ text }) => trimmedText(text))
    .map(({ text }) => textPart(text));
}

function restoredCall(call: ServiceRecord, results: ServiceRecord[]) {
  const { toolCallId, toolName, input } = call;
  const result = results.find((one) => one.toolCallId === toolCallId);
  const finished = result?.errorText ? "output-error" : "output-available";
  return {
    type: "dynamic-tool",
    toolCallId,
    toolName,
    input,
    state: result ? finished : (call.state ?? "input-available"),
    output: result?.output ?? result?.outputPreview,
    errorText: result?.errorText,
  };
}

/**
 * Rebuilds an answer from the record of the agent's steps. Where their texts don't add up to the
 * answer, the tools come first and the whole answer after them.
 */
function restoreHistoryTraceParts(content: string, metadata: ServiceRecord) {
  const steps = recordsOf(recordOrNull(metadata.toolTrace)?.steps);
  const texts = steps.map(({ text }) => ifText(text) ?? "");
  const isWhole = texts.join("") === content;
  const parts = steps.flatMap(({ dynamicToolCalls, dynamicToolResults }, index) => {
    const text = texts[index] ?? "";
    const results = recordsOf(dynamicToolResults);
    const calls = recordsOf(dynamicToolCalls)
      .filter((call) => typeof call.toolCallId === "string" && typeof call.toolName === "string")
      .map((call) => restoredCall(call, results));
    return isWhole && text.trim() ? [textPart(text), ...calls] : calls;
  });
  return isWhole && parts.length > 0 ? parts : [...parts, textPart(content)];
}

/** What a coding agent did. The call that it was at when its turn ended runs no more. */
function codingAgentParts({ streamStatus }: StoredChatMessage, { localCliParts }: ServiceRecord) {
  const parts = shownParts(localCliParts);
  if (!streamStatus || streamStatus === "streaming") return parts;
  return parts.map((part) =>
    part.state === "input-available" ? { ...part, state: "output-available" } : part,
  );
}

/** The message itself, from the form that says most about how it looked while it was written. */
function baseParts(message: StoredChatMessage, metadata: ServiceRecord) {
  const saved = shownParts(savedParts(message));
  const steps = recordsOf(recordOrNull(metadata.toolTrace)?.steps);
  const hasTracedCalls = steps.some(({ dynamicToolCalls: calls }) => recordsOf(calls).length > 0);
  if (saved.length > 0 && (saved.some(isTool) || !hasTracedCalls)) return saved;

  const content = contentAsString(message);
  if (message.role === "assistant") {
    const agentParts = codingAgentParts(message, metadata);
    if (agentParts.length > 0) return agentParts;
    if (steps.length > 0) return restoreHistoryTraceParts(content, metadata);
    const texts = textSteps(metadata);
    if (texts.length > 0) return texts;
  }
  return [textPart(content)];
}

function cardParts({ structuredCards }: ServiceRecord, base: ServiceRecord[]) {
  const taken = new Set(base.map(({ data }) => recordOrNull(data)?.uniqueKey));
  return recordsOf(structuredCards).flatMap(({ cardType, uniqueKey, payload }) => {
    const isCard = typeof cardType === "string" && trimmedText(uniqueKey) && recordOrNull(payload);
    if (!isCard || taken.has(uniqueKey)) return [];
    taken.add(uniqueKey);
    const data = { cardType, uniqueKey, payload };
    return [{ type: "data-zavik-structured-card", id: uniqueKey, data }];
  });
}

function attachedFiles({ attachments }: StoredChatMessage, { attachmentIds }: ServiceRecord) {
  const files = recordsOf(attachments)
    .map(({ url, fileName, mimeType }) => ({
      type: "file",
      url: trimmedText(url),
      filename: trimmedText(fileName) || "attachment",
      mediaType: trimmedText(mimeType) || "application/octet-stream",
    }))
    .filter(({ url }) => url);
  if (files.length > 0 || !Array.isArray(attachmentIds)) return files;
  return attachmentIds.filter(trimmedText).map((id) => ({
    type: "file",
    url: `/api/chat/attachments/${id}/file`,
    filename: id,
    mediaType: "application/octet-stream",
  }));
}

function fileParts(message: StoredChatMessage, metadata: ServiceRecord, base: ServiceRecord[]) {
  const nameOf = ({ url, filename }: ServiceRecord) => `${url ?? ""}\n${filename ?? ""}`;
  const taken = new Set(base.filter(({ type }) => type === "file").map(nameOf));
  return attachedFiles(message, metadata).filter((file) => {
    const isNew = !taken.has(nameOf(file));
    taken.add(nameOf(file));
    return isNew;
  });
}

function shownMetadata({ createdAt, streamStatus }: StoredChatMessage, metadata: ServiceRecord) {
  const shown: ChatMessageMetadata = {};
  const cliModel = trimmedText(metadata.cliModel);
  if (trimmedText(createdAt)) shown.createdAt = createdAt;
  if (streamStatus) shown.streamStatus = streamStatus;
  if (cliModel) shown.cliModel = cliModel;
  return shown;
}

/** Makes the messages of a conversation out of stored ones, in whichever form they were stored. */
export function mapSessionMessagesToUiMessages(messages: StoredChatMessage[]): UiMessage[] {
  return messages
    .filter((message) => !isLogOnly(message))
    .map((message) => {
      const metadata = recordOrNull(message.metadata) ?? {};
      const base = baseParts(message, metadata);
      const parts = [...base, ...cardParts(metadata, base), ...fileParts(message, metadata, base)];
      return {
        id: message.id,
        role: message.role,
        parts: parts as UiMessagePart[],
        metadata: shownMetadata(message, metadata),
      };
    });
}
