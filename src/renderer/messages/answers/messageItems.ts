import type { AgentMessageSegment, CardSegment } from "@/renderer/messages/cards/cardTypes";
import { mergeAgentMessageSegments } from "@/renderer/messages/cards/segments";
import type { AgentRenderBlock, NormalizedAgentMessage } from "./normalizeAgentMessage";

type TextBlock = Extract<AgentRenderBlock, { kind: "text" }>;

/** One thing that stands in an answer, from top to bottom. */
export type MessageItem =
  | { kind: "markdown"; content: string; isStreaming: boolean }
  | { kind: "card"; card: CardSegment }
  | { kind: "reasoning"; text: string; isStreaming: boolean }
  | Exclude<AgentRenderBlock, TextBlock | { kind: "reasoning" }>;

/**
 * All items of an answer stand side by side, and a card keeps its key wherever it moves: so it
 * keeps its state when more of the answer arrives.
 */
export type KeyedItem = MessageItem & { key: string };

const isText = (block: AgentRenderBlock): block is TextBlock => block.kind === "text";

function itemsOfText(segments: AgentMessageSegment[], isStreaming: boolean): MessageItem[] {
  const end = segments.findLastIndex(({ kind }) => kind === "markdown");
  return segments.map((segment, index) =>
    segment.kind === "markdown"
      ? { ...segment, isStreaming: isStreaming && index === end }
      : { kind: "card", card: segment },
  );
}

function withKeys(items: MessageItem[]): KeyedItem[] {
  const counts = new Map<string, number>();
  return items.map((item) => {
    if (item.kind === "card" && item.card.uniqueKey) {
      return { ...item, key: `card ${item.card.uniqueKey}` };
    }
    const name = item.kind === "card" ? item.card.kind : item.kind;
    const count = (counts.get(name) ?? 0) + 1;
    counts.set(name, count);
    return { ...item, key: `${name} ${count}` };
  });
}

/** What to draw of an answer. */
export function layOutMessage(
  { blocks, structuredCardParts }: NormalizedAgentMessage,
  isStreaming: boolean,
) {
  const written = blocks.filter(isText).map(({ text }) => text);
  const texts = mergeAgentMessageSegments(written, structuredCardParts).map(
    (segments, index, all) => itemsOfText(segments, isStreaming && index === all.length - 1),
  );
  const items = blocks.flatMap((block, index): MessageItem[] => {
    if (isText(block)) return texts.shift() ?? [];
    if (block.kind !== "reasoning") return [block];
    return [{ ...block, isStreaming: isStreaming && index === blocks.length - 1 }];
  });
  // Cards alone have no text to stand after and are left over.
  return withKeys([...items, ...texts.flat()]);
}
