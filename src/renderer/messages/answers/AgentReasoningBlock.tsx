import { Brain, ChevronDown } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { AgentMarkdown } from "@/renderer/messages/AgentMarkdown";
import { formatThinkingDurationLabel, useElapsedSeconds } from "./thinking";

const CLOSES_AFTER_MS = 800;

interface AgentReasoningBlockProps {
  text: string;
  isStreaming: boolean;
  /** How long the agent had thought before the block was first drawn. */
  secondsBefore?: number;
}

/** What an agent thought. It shows while it is written and folds up afterwards. */
export function AgentReasoningBlock({
  text,
  isStreaming,
  secondsBefore,
}: AgentReasoningBlockProps) {
  const { locale } = useLocale();
  const [open, setOpen] = useState(isStreaming);
  const seconds = useElapsedSeconds(isStreaming) ?? secondsBefore;
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    if (!isStreaming) return;
    clearTimeout(closing.current);
    setOpen(true);
    return () => {
      closing.current = setTimeout(setOpen, CLOSES_AFTER_MS, false);
    };
  }, [isStreaming]);

  return (
    <section className="max-w-(--reading-column)">
      <button
        type="button"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        className="flex h-6 w-full items-center gap-1.5 text-muted-foreground hover:text-foreground"
      >
        <Brain className={cn("size-3.5", isStreaming && "animate-breathe")} />
        <span className="truncate">
          {formatThinkingDurationLabel(locale, isStreaming, seconds)}
        </span>
        <ChevronDown className={cn("size-3 transition-transform", open && "rotate-180")} />
      </button>
      {open && text.trim() && (
        <div className="mt-1 ml-1.5 border-l pl-3 text-muted-foreground">
          <AgentMarkdown content={text.trim()} />
        </div>
      )}
    </section>
  );
}
