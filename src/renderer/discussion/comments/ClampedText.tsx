import { ChevronDown, ChevronUp } from "lucide-react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { cn } from "@/renderer/kit/classes";

const MOST_HEIGHT = 240;

/** Shows only the beginning of a long text until its reader wants all of it. */
export function ClampedText({ children }: { children: ReactNode }) {
  const text = getTimelineUiMessages(useLocale().locale);
  const [isLong, setIsLong] = useState(false);
  const [isExpanded, setIsExpanded] = useState(false);
  const content = useRef<HTMLDivElement>(null);

  useEffect(() => {
    // Pictures and code arrive after the text.
    const observer = new ResizeObserver(([entry]) => {
      setIsLong((entry?.contentRect.height ?? 0) > MOST_HEIGHT + 1);
    });
    if (content.current) observer.observe(content.current);
    return () => observer.disconnect();
  }, []);

  useEffect(() => {
    const box = content.current?.parentElement;
    if (!isExpanded || !box) return;
    if (box.contains(document.activeElement)) {
      document.activeElement?.scrollIntoView({ block: "nearest" });
    }
    // Folded at its end, it would be gone from the reader's eyes.
    return () => box.scrollIntoView({ block: "nearest" });
  }, [isExpanded]);

  const isCut = isLong && !isExpanded;
  const Chevron = isExpanded ? ChevronUp : ChevronDown;
  return (
    <>
      <div
        className={cn("relative", !isExpanded && "max-h-60 overflow-hidden")}
        // By a key or a selection that leads into what is hidden.
        onScroll={() => setIsExpanded(true)}
      >
        <div ref={content}>{children}</div>
        {isCut && (
          <div
            aria-hidden
            className="pointer-events-none absolute inset-x-0 bottom-0 h-14 bg-linear-to-t from-background"
          />
        )}
      </div>
      {isLong && (
        <button
          type="button"
          aria-expanded={isExpanded}
          className="mt-0.5 flex items-center gap-1 rounded-sm text-muted-foreground text-xs hover:text-foreground"
          onClick={() => setIsExpanded(!isExpanded)}
        >
          <Chevron className="size-3 stroke-2" />
          {isExpanded ? text.collapse : text.commentExpandFull}
        </button>
      )}
    </>
  );
}
