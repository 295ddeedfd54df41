import {
  isStructuredCardDataPart,
  type StructuredCardPart,
} from "@/renderer/messages/cards/structuredCards";
import {
  isToolPart,
  type ToolPart,
  type UiMessage,
  type UiMessagePart,
} from "@/renderer/messages/chatMessage";
import {
  type AgentImageAsset,
  imageAssetsOf,
  imageGenerationAspectRatio,
  isImageGenerationTool,
  stripRenderedImageAssetMarkdown,
} from "./imageAssets";
import { stripPrivateMemoryEnvelope } from "./privateMemory";

/** A stretch of an answer of one kind, in the order in which it is read. */
export type AgentRenderBlock =
  | { kind: "text"; text: string }
  | { kind: "reasoning"; text: string }
  | { kind: "tool-group"; tools: ToolPart[] }
  | { kind: "image-assets"; assets: AgentImageAsset[] }
  | { kind: "image-generation-pending"; aspectRatio: string };

export interface NormalizedAgentMessage {
  blocks: AgentRenderBlock[];
  structuredCardParts: StructuredCardPart[];
}

const BROKEN_OFF = ["streaming", "stopped", "error"];

/** Whether the text may end anywhere: it is being written, was stopped, or broke off. */
function isUnfinished({ parts, metadata }: UiMessage, isStreaming: boolean) {
  const hasOpenText = () =>
    parts.some((part) => part.type === "text" && part.state === "streaming");
  return isStreaming || BROKEN_OFF.includes(metadata?.streamStatus ?? "") || hasOpenText();
}

function joinReasoning(before: string, text: string) {
  return before ? `${before}\n\n${text}` : text;
}

function addToBlocks(blocks: AgentRenderBlock[], part: UiMessagePart, unfinished: boolean) {
  const last = blocks.at(-1);
  if (part.type === "text" && part.text) {
    blocks.push({ kind: "text", text: stripPrivateMemoryEnvelope(part.text, unfinished) });
  } else if (part.type === "reasoning") {
    if (last?.kind === "reasoning") last.text = joinReasoning(last.text, part.text);
    else blocks.push({ kind: "reasoning", text: part.text });
  } else if (isToolPart(part)) {
    if (last?.kind === "tool-group") last.tools.push(part);
    else blocks.push({ kind: "tool-group", tools: [part] });
  }
}

/** Puts the pictures, or the place of those to come, after the calls that make them. */
function placeImages(
  blocks: AgentRenderBlock[],
  cards: StructuredCardPart[],
  isStreaming: boolean,
): AgentRenderBlock[] {
  const isMaking = (block: AgentRenderBlock) =>
    block.kind === "tool-group" && block.tools.some(isImageGenerationTool);
  const tool = blocks
    .flatMap((block) => (block.kind === "tool-group" ? block.tools : []))
    .find(isImageGenerationTool);
  const assets = imageAssetsOf(cards, tool);
  const isPending = isStreaming && tool && tool.state !== "output-error";
  if (assets.length === 0 && !isPending) return blocks;

  const images: AgentRenderBlock =
    assets.length > 0 || !tool
      ? { kind: "image-assets", assets }
      : { kind: "image-generation-pending", aspectRatio: imageGenerationAspectRatio(tool) };
  const texts = blocks.map((block) =>
    block.kind === "text"
      ? { ...block, text: stripRenderedImageAssetMarkdown(block.text, assets) }
      : block,
  );
  const making = blocks.findLastIndex(isMaking);
  const after = making < 0 ? blocks.findLastIndex(({ kind }) => kind === "tool-group") : making;
  return texts.toSpliced(after < 0 ? texts.length : after + 1, 0, images);
}

/** What there is to draw of an agent's message. */
export function normalizeAgentMessage(
  message: UiMessage,
  isStreaming: boolean,
): NormalizedAgentMessage {
  const unfinished = isUnfinished(message, isStreaming);
  const blocks: AgentRenderBlock[] = [];
  for (const part of message.parts) addToBlocks(blocks, part, unfinished);
  const structuredCardParts = message.parts.filter(isStructuredCardDataPart);
  return { blocks: placeImages(blocks, structuredCardParts, isStreaming), structuredCardParts };
}
