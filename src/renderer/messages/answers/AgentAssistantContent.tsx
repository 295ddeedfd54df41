import { dequal } from "dequal";
import { memo, useMemo } from "react";
import { AgentMarkdown } from "@/renderer/messages/AgentMarkdown";
import { AgentCard } from "@/renderer/messages/cards/AgentCard";
import { isProjectApprovalVerified } from "@/renderer/messages/cards/projectApproval";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { DesktopToolGroupBlock } from "@/renderer/messages/tools/DesktopToolGroupBlock";
import { AgentReasoningBlock } from "./AgentReasoningBlock";
import { DocumentLinks } from "./DocumentLinks";
import { extractDocumentArtifacts } from "./documentArtifacts";
import { GeneratedImages, PendingImage } from "./GeneratedImages";
import { layOutMessage, type MessageItem } from "./messageItems";
import { normalizeAgentMessage } from "./normalizeAgentMessage";

interface ItemProps {
  item: MessageItem;
  sessionId: string | null;
  isVerified: boolean;
  secondsBefore?: number;
}

/** Draws again only when the item says something else, whatever objects it comes in. */
const Item = memo(function Item({ item, ...context }: ItemProps) {
  switch (item.kind) {
    case "markdown":
      return <AgentMarkdown content={item.content} isStreaming={item.isStreaming} />;
    case "reasoning":
      return <AgentReasoningBlock {...item} secondsBefore={context.secondsBefore} />;
    case "tool-group":
      return <DesktopToolGroupBlock tools={item.tools} />;
    case "card":
      return <AgentCard card={item.card} {...context} />;
    case "image-assets":
      return <GeneratedImages assets={item.assets} />;
    case "image-generation-pending":
      return <PendingImage aspectRatio={item.aspectRatio} />;
  }
}, dequal);

export interface AgentAssistantContentProps {
  message: UiMessage;
  sessionId: string | null;
  /** The answer is being written. */
  isStreaming: boolean;
  /** How long the agent had thought before there was anything to draw. */
  secondsBefore?: number;
}

/** What an agent says, does and shows in one message. */
export function AgentAssistantContent({
  message,
  sessionId,
  isStreaming,
  secondsBefore,
}: AgentAssistantContentProps) {
  const { parts } = message;
  const items = useMemo(
    () => layOutMessage(normalizeAgentMessage(message, isStreaming), isStreaming),
    [message, isStreaming],
  );
  return (
    <>
      {items.map(({ key, ...item }, index) => (
        <Item
          key={key}
          item={item}
          sessionId={sessionId}
          isVerified={
            item.kind === "card" &&
            item.card.kind === "project-approval" &&
            isProjectApprovalVerified(item.card.payload, parts)
          }
          secondsBefore={index === 0 ? secondsBefore : undefined}
        />
      ))}
      <DocumentLinks documents={extractDocumentArtifacts(parts)} />
    </>
  );
}
