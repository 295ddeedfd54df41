import type { ReactNode } from "react";
import { cn } from "./classes";

interface WorkspacePageProps {
  children: ReactNode;
  /** "full" takes the whole width where the others keep to a column. */
  variant?: "default" | "agent" | "full";
  /** Takes the whole height and width and leaves the margins to the screen. */
  fill?: boolean;
  className?: string;
}

/** The container in which a screen lays out its sections, one under the other. */
export function WorkspacePage({
  children,
  variant = "default",
  fill = false,
  className,
}: WorkspacePageProps) {
  return (
    <div
      className={cn(
        "flex w-full flex-col",
        fill ? "h-full min-h-0" : "mx-auto gap-5 px-(--page-gutter) pt-6 pb-8",
        !fill && variant !== "full" && "max-w-[calc(var(--page-column)+2*var(--page-gutter))]",
        className,
      )}
    >
      {children}
    </div>
  );
}
