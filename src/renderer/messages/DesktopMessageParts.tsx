import { dequal } from "dequal";
import { memo, useMemo } from "react";
import { cn } from "@/renderer/kit/classes";
import { AgentMarkdown } from "./AgentMarkdown";
import { AgentReasoningBlock } from "./AgentReasoningBlock";
import { mapDesktopFilePartsToChatAttachments } from "./attachments/attachmentsOf";
import { ChatMessageAttachments } from "./attachments/ChatMessageAttachments";
import { AgentCard } from "./cards/AgentCard";
import { isProjectApprovalVerified } from "./cards/projectApproval";
import type { UiMessage } from "./chatMessage";
import { DocumentLinks } from "./DocumentLinks";
import { extractDocumentArtifacts } from "./documentArtifacts";
import { GeneratedImages, PendingImage } from "./GeneratedImages";
import { layOutMessage, type MessageItem } from "./messageItems";
import { extractMessageText } from "./messageText";
import { normalizeAgentMessage } from "./normalizeAgentMessage";
import { DesktopToolGroupBlock } from "./tools/DesktopToolGroupBlock";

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

interface DesktopMessagePartsProps {
  message: UiMessage;
  sessionId: string | null;
  /** The answer is being written. */
  isStreaming: boolean;
  /** How long the agent had thought before there was anything to draw. */
  secondsBefore?: number;
}

function AgentMessage({
  message,
  sessionId,
  isStreaming,
  secondsBefore,
}: DesktopMessagePartsProps) {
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

function WrittenMessage({ message }: { message: UiMessage }) {
  const written = extractMessageText(message);
  if (!written.trim()) return null;
  return (
    <div className="max-w-[88%] rounded-xl rounded-tr-sm bg-muted px-3 py-2">
      <AgentMarkdown content={written} className="[&_p]:whitespace-pre-line" />
    </div>
  );
}

/** What a message says, with everything that came with it. */
export function DesktopMessageParts(props: DesktopMessagePartsProps) {
  const { message } = props;
  const isUser = message.role === "user";
  return (
    <>
      {message.role === "assistant" ? (
        <AgentMessage {...props} />
      ) : (
        <WrittenMessage message={message} />
      )}
      <ChatMessageAttachments
        attachments={mapDesktopFilePartsToChatAttachments(message)}
        className={cn(isUser && "justify-end")}
      />
    </>
  );
}
