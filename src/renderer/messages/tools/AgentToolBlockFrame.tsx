import type { ReactNode } from "react";
import { cn } from "@/renderer/kit/classes";
import { showControlCharacters } from "@/renderer/kit/controlCharacters";
import { RunningText } from "@/renderer/kit/RunningText";

interface ActionLineProps {
  command?: string;
  path?: string;
}

/** What a call does, for the head of its folded block. */
export function ActionLine({ command = "", path }: ActionLineProps) {
  return (
    <code
      className={cn(
        "min-w-0 flex-1 truncate font-mono text-muted-foreground text-xs",
        // The end of a path says more than its beginning.
        path && "text-left [direction:rtl]",
      )}
    >
      <bdi dir="ltr">{showControlCharacters(path || command)}</bdi>
    </code>
  );
}

interface AgentToolBlockFrameProps {
  title: string;
  /** What else stands in the head, after the title. */
  aside?: ReactNode;
  expanded: boolean;
  running?: boolean;
  failed?: boolean;
  /** The user is asked whether it may run. */
  awaitingApproval?: boolean;
  onToggle(): void;
  children?: ReactNode;
}

/** The box of a tool call: a head to press, and below it whatever the caller shows. */
export function AgentToolBlockFrame(props: AgentToolBlockFrameProps) {
  const { title, expanded, running = false, failed = false, awaitingApproval = false } = props;
  return (
    <section
      aria-busy={running}
      className={cn(
        "overflow-hidden rounded-lg border",
        awaitingApproval && "border-[color-mix(in_oklab,var(--bead-warning)_55%,var(--border))]",
      )}
    >
      <button
        type="button"
        title={title}
        aria-expanded={expanded}
        onClick={props.onToggle}
        className={cn(
          "flex h-8 w-full items-center gap-2 px-2.5 text-left -outline-offset-3 hover:bg-foreground/4",
          awaitingApproval && "bg-bead-warning/9",
          failed && "text-destructive",
        )}
      >
        <span aria-hidden className="w-2.5 shrink-0 text-[0.5rem] text-muted-foreground">
          {expanded ? "▼" : "▶"}
        </span>
        {running && !awaitingApproval ? (
          <RunningText>{title}</RunningText>
        ) : (
          <span className="truncate">{title}</span>
        )}
        {props.aside}
      </button>
      {props.children}
    </section>
  );
}
