import { type ComponentProps, useEffect, useRef } from "react";
import { cn } from "./classes";
import { readableText, say, useSpoken } from "./spoken";

const beads = {
  unread: "bg-bead-unread",
  running: "animate-breathe border-2 border-bead-running",
  online: "bg-bead-online",
  offline: "bg-bead-offline",
};

interface BeadProps extends ComponentProps<"span"> {
  state: keyof typeof beads;
}

/** The small round mark that carries a state. */
export function Bead({ state, className, ...props }: BeadProps) {
  return (
    <span
      className={cn(
        "forced-color-adjust-none inline-block size-(--bead) shrink-0 rounded-full",
        beads[state],
        className,
      )}
      {...props}
    />
  );
}

export function Spinner({ className }: { className?: string }) {
  return (
    <span
      aria-hidden
      className={cn(
        "inline-block size-3 shrink-0 animate-spin rounded-full border-[1.5px] border-border-strong border-t-bead-running",
        className,
      )}
    />
  );
}

/** Words that come by themselves, for the eye and the ear. */
export function SpokenStatus(props: ComponentProps<"p">) {
  return <p ref={useSpoken()} role="status" aria-live="off" {...props} />;
}

/** As long as `animate-late` hides it. */
const LATE_MS = 500;

/** Says that something is on its way, but only when it takes longer than a moment. */
export function Waiting({ className, ...props }: ComponentProps<"p">) {
  const words = useRef<HTMLParagraphElement>(null);
  useEffect(() => {
    const saying = setTimeout(() => words.current && say(readableText(words.current)), LATE_MS);
    return () => clearTimeout(saying);
  }, []);
  return (
    <p
      ref={words}
      role="status"
      aria-live="off"
      className={cn("animate-late text-muted-foreground", className)}
      {...props}
    />
  );
}

/** One bar of a screen that loads for the first time. */
export function Skeleton({ className }: { className?: string }) {
  return (
    <span aria-hidden className={cn("block h-3 animate-breathe rounded-sm bg-muted", className)} />
  );
}
