import { Archive, Pencil } from "lucide-react";
import { type KeyboardEvent, memo, useEffect, useEffectEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { Link } from "react-router";
import { setFocusedPaneSession } from "@/renderer/chat/workspace/splitLayout";
import type { ChatSessionSummary } from "@/renderer/client/chats/chatSessions";
import { buildChatPath } from "@/renderer/client/links/inAppPaths";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { Bead } from "@/renderer/kit/Status";
import { say } from "@/renderer/kit/spoken";
import { RenameField } from "./RenameField";
import { SessionHostMark, SessionProviderMark } from "./SessionMarks";

interface SessionRowProps {
  session: ChatSessionSummary;
  open: boolean;
  state: "running" | "unread" | null;
  /** The row needn't say what has come in the chat. */
  isSaidElsewhere: boolean;
  time: string;
  /** The row is on its way out of the list. */
  leaving: boolean;
  /** Settles when the service has answered. */
  onRename(session: ChatSessionSummary, title: string): Promise<void>;
  /** Absent while the rows have just moved: a press is still meant for the one that stood here. */
  onArchive?(session: ChatSessionSummary): void;
}

/** A row is one stop for the Tab key; from its link the arrow keys lead to its buttons. */
function moveInRow(event: KeyboardEvent<HTMLElement>) {
  const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
  if (!step) return;
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>("a, button")];
  const next = stops[stops.indexOf(event.target as HTMLElement) + step];
  if (!next) return;
  event.preventDefault();
  next.focus();
}

/** One chat. Its time and its buttons show in place of its state while it is pointed at. */
export const SessionRow = memo(function SessionRow({
  session,
  open,
  state,
  isSaidElsewhere,
  time,
  leaving,
  onRename,
  onArchive,
}: SessionRowProps) {
  const { locale } = useLocale();
  const text = getDesktopAgentMessages(locale);
  const [renaming, setRenaming] = useState(false);
  /** The name that the service is yet to accept. */
  const [nextTitle, setNextTitle] = useState<string | null>(null);
  const link = useRef<HTMLAnchorElement>(null);
  const stateLabels = {
    running: text.thinking,
    unread: getDesktopPagesMessages(locale).feedUnreadBadge,
  };
  const { id } = session;
  const title = nextTitle ?? session.title;

  const stateBefore = useRef(state);
  const sayAnswered = useEffectEvent(() => {
    if (!isSaidElsewhere) return say(`${title}\n${stateLabels.unread}`);
  });
  useEffect(() => {
    const hasEnded = stateBefore.current === "running" && state === "unread";
    stateBefore.current = state;
    if (hasEnded) return sayAnswered();
  }, [state]);

  async function finishRename(written: string | null, how: "key" | "leaving") {
    if (how === "leaving") setRenaming(false);
    else {
      flushSync(() => setRenaming(false));
      link.current?.focus();
    }
    const next = written?.trim();
    if (!next || next === title) return;
    setNextTitle(next);
    await onRename(session, next);
    setNextTitle(null);
  }

  if (renaming) {
    return (
      <li className="h-7">
        <RenameField title={title} label={text.renameSessionAria} onDone={finishRename} />
      </li>
    );
  }
  return (
    <li
      data-state={state ?? undefined}
      onKeyDown={moveInRow}
      className={cn(
        "group relative flex h-7 items-center gap-2 rounded-md px-2 text-soft-foreground hover:bg-foreground/4 has-[>a:focus-visible]:outline-3 has-[>a:focus-visible]:outline-ring/50",
        "has-[>a[aria-current]]:bg-foreground/7.5 has-[>a[aria-current]]:font-medium has-[>a[aria-current]]:text-foreground",
        "transition-[height,opacity,translate] duration-(--motion-exit)",
        leaving && "-translate-x-1.5 pointer-events-none h-0 overflow-hidden opacity-0",
      )}
    >
      {/* The link covers the whole row; the buttons lie on top of it. */}
      <Link
        ref={link}
        to={buildChatPath(id)}
        title={title}
        aria-current={open ? "page" : undefined}
        aria-description={state ? stateLabels[state] : undefined}
        onClick={() => setFocusedPaneSession(id)}
        className="flex min-w-0 flex-1 items-center gap-2 outline-none after:absolute after:inset-0"
      >
        <SessionHostMark session={session} />
        <span className="min-w-1/2 flex-1 truncate">{title}</span>
        <SessionProviderMark session={session} />
      </Link>
      {state && (
        <Bead state={state} className="mr-1 group-hover:hidden group-has-focus-visible:hidden" />
      )}
      {/* Out of sight but never gone, or the focus could not move into it. */}
      <span className="sr-only group-hover:not-sr-only group-has-focus-visible:not-sr-only">
        <span className="-mr-1 relative flex items-center">
          <time dateTime={session.updatedAt} className="mr-1 text-muted-foreground text-xs">
            {time}
          </time>
          <IconButton
            size="icon-xs"
            label={text.rename}
            aria-label={`${text.renameSessionAria} ${title}`}
            tabIndex={-1}
            onClick={() => setRenaming(true)}
          >
            <Pencil aria-hidden />
          </IconButton>
          <IconButton
            size="icon-xs"
            label={text.archiveSession}
            aria-label={`${text.archiveSessionAria} ${title}`}
            tabIndex={-1}
            disabled={leaving || !onArchive}
            onClick={() => onArchive?.(session)}
          >
            <Archive aria-hidden />
          </IconButton>
        </span>
      </span>
    </li>
  );
});
