import type { ReactNode } from "react";
import { cn } from "@/renderer/kit/classes";

interface AgentEditSectionHeadingProps {
  title: string;
  description?: ReactNode;
  /** Links and buttons at the end of the line. */
  action?: ReactNode;
}

/** Begins a section of a tab. */
export function AgentEditSectionHeading(props: AgentEditSectionHeadingProps) {
  const { title, description, action } = props;
  return (
    <header className="flex flex-wrap items-start gap-x-4 gap-y-2">
      <div className="min-w-0 flex-1 basis-52">
        <h3 className="text-ui">{title}</h3>
        {description && <p className="text-muted-foreground">{description}</p>}
      </div>
      {action && <div className="flex shrink-0 items-center gap-4">{action}</div>}
    </header>
  );
}

interface TextProps {
  className?: string;
  children: ReactNode;
}

/** Explains the control above it. */
export function AgentEditHint({ className, children }: TextProps) {
  return <p className={cn("text-muted-foreground text-xs/5", className)}>{children}</p>;
}

/** Says that a list has nothing in it. */
export function AgentEditEmpty({ className, children }: TextProps) {
  return (
    <p
      className={cn("rounded-lg bg-surface-secondary px-3 py-2.5 text-muted-foreground", className)}
    >
      {children}
    </p>
  );
}

/** The sections of a tab, one under the other. */
export function AgentEditSections({ children }: { children: ReactNode }) {
  return (
    <div className="grid grid-cols-1 gap-5 *:not-first:border-t *:not-first:pt-5">{children}</div>
  );
}
