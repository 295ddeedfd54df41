import { GripVertical, Plus, X } from "lucide-react";
import type { ReactNode } from "react";
import { useSessionSummary } from "@/renderer/client/chats/chatSessionsStore";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { Badge } from "@/renderer/kit/Badge";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { giveUpChat } from "../conversation/conversations";
import { writePaneDrag } from "../workspace/paneDrags";
import { type AgentSplitLeaf, closePane, useAgentSplitLayout } from "../workspace/splitLayout";

/** What a pane is called beside others. */
function usePaneTitle(sessionId: string | null) {
  const title = useSessionSummary(sessionId)?.title.trim();
  return sessionId ? title || "未命名会话" : "新对话";
}

interface PaneHeadProps {
  pane: AgentSplitLeaf;
  sessionId: string | null;
  isFocused: boolean;
  title: string;
  /** Who else sees the agent. */
  visibility: string | null;
  /** The choice of the agent. */
  children: ReactNode;
  onNewChat(): void;
}

/** The head of a pane; beside others it is also the handle by which the pane is moved. */
export function PaneHead(props: PaneHeadProps) {
  const { isFocused, title, visibility, onNewChat } = props;
  const { paneId, chatId } = props.pane;
  const text = getDesktopAgentMessages(useLocale().locale);
  const isSplit = useAgentSplitLayout(({ layout }) => layout.type === "split");
  const splitTitle = usePaneTitle(props.sessionId);
  const badge = visibility && <Badge className="@max-[460px]:hidden">{visibility}</Badge>;

  if (!isSplit) {
    // A chat that has not begun is headed by its greeting.
    const Title = props.sessionId ? "h1" : "span";
    return (
      <header className="flex h-12 shrink-0 select-none items-center gap-2 pr-2 pl-4">
        <Title title={title} className="truncate font-semibold text-sm">
          {title}
        </Title>
        {badge}
        <span className="flex-1" />
        {props.children}
        <Button variant="outline" size="sm" onClick={onNewChat}>
          <Plus aria-hidden />
          {text.newChat}
        </Button>
      </header>
    );
  }

  function close() {
    giveUpChat(chatId);
    closePane(paneId);
  }

  return (
    <header className="flex min-h-10 shrink-0 select-none items-center gap-1 border-b pr-2 pl-1.5 @max-[110px]:flex-wrap @max-[180px]:gap-0 @max-[180px]:px-0.5">
      <button
        type="button"
        aria-label="拖动分屏"
        title="拖动分屏"
        draggable
        onDragStart={({ dataTransfer }) => writePaneDrag(dataTransfer, paneId)}
        className="grid h-6 w-5 shrink-0 cursor-grab place-items-center rounded-sm text-faint active:cursor-grabbing"
      >
        <GripVertical aria-hidden className="size-3.5" />
      </button>
      <h2
        title={splitTitle}
        className={cn(
          "truncate text-ui @max-[110px]:sr-only",
          !isFocused && "text-muted-foreground",
        )}
      >
        {splitTitle}
      </h2>
      <span className="sr-only">{title}</span>
      {badge}
      <span className="flex-1" />
      {props.children}
      <Button
        variant="ghost"
        size="xs"
        aria-label={text.newChat}
        className="@max-[320px]:px-1.5"
        onClick={onNewChat}
      >
        <Plus aria-hidden className="size-3.5 @min-[320px]:hidden" />
        <span className="@max-[320px]:hidden">{text.newChat}</span>
      </Button>
      <IconButton
        size="icon-xs"
        label="关闭分屏"
        onPointerDown={(event) => event.stopPropagation()}
        onClick={close}
      >
        <X aria-hidden />
      </IconButton>
    </header>
  );
}
