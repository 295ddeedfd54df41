import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { useSpoken } from "@/renderer/kit/spoken";

interface PaneNoticeProps {
  text: string;
  action: string;
  onAct(): void;
  isError?: boolean;
}

/** A few words across a pane, with the one thing that can be done about it. */
export function PaneNotice({ text, action, onAct, isError = false }: PaneNoticeProps) {
  const words = useSpoken<HTMLParagraphElement>();
  return (
    <div
      role={isError ? "alert" : "status"}
      aria-live={isError ? undefined : "off"}
      className={cn(
        "mx-auto my-2 flex w-[calc(100%-1.5rem)] max-w-(--reading-column) shrink-0 flex-wrap items-center gap-x-3 gap-y-1 rounded-lg border py-1 pr-1 pl-3",
        isError ? "border-destructive/28 bg-destructive/6" : "bg-surface",
      )}
    >
      <p
        // An alert is said by itself.
        ref={isError ? undefined : words}
        className="wrap-anywhere min-w-[min(12rem,100%)] flex-1 whitespace-pre-line"
      >
        {text}
      </p>
      <Button variant={isError ? "ghost" : "outline"} size="xs" onClick={onAct}>
        {action}
      </Button>
    </div>
  );
}
