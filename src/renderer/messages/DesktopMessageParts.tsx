import { cn } from "@/renderer/kit/classes";
import { AgentMarkdown } from "./AgentMarkdown";
import {
  AgentAssistantContent,
  type AgentAssistantContentProps,
} from "./answers/AgentAssistantContent";
import { mapDesktopFilePartsToChatAttachments } from "./attachments/attachmentsOf";
import { ChatMessageAttachments } from "./attachments/ChatMessageAttachments";
import type { UiMessage } from "./chatMessage";
import { readableMessageText } from "./messageText";

function WrittenMessage({ message }: { message: UiMessage }) {
  const written = readableMessageText(message);
  if (!written.trim()) return null;
  return (
    <div className="max-w-[88%] rounded-xl rounded-tr-sm bg-muted px-3 py-2">
      <AgentMarkdown content={written} className="[&_p]:whitespace-pre-line" />
    </div>
  );
}

/** What a message says, with everything that came with it. */
export function DesktopMessageParts(props: AgentAssistantContentProps) {
  const { message } = props;
  const isUser = message.role === "user";
  return (
    <>
      {message.role === "assistant" ? (
        <AgentAssistantContent {...props} />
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
