import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { Button } from "./Button";
import { cn } from "./classes";

interface PageHeaderActionsProps extends ComponentProps<"div"> {
  /** "shell" keeps to one line inside a header band. */
  variant?: "default" | "shell";
}

export function PageHeaderActions({
  variant = "default",
  className,
  ...props
}: PageHeaderActionsProps) {
  return (
    <div
      className={cn(
        "flex items-center justify-end",
        variant === "shell"
          ? "min-w-0 gap-1 overflow-hidden lg:gap-2"
          : "w-full flex-wrap gap-2 sm:gap-2.5",
        className,
      )}
      {...props}
    />
  );
}

interface ShellHeaderIconActionProps extends ComponentProps<typeof Button> {
  icon: LucideIcon;
  active?: boolean;
  badgeCount?: number;
}

/** A round button of a page's header; its caller names it. */
export function ShellHeaderIconAction({
  icon: Icon,
  active = false,
  badgeCount = 0,
  className,
  ...props
}: ShellHeaderIconActionProps) {
  return (
    <Button
      variant="ghost"
      size="icon-sm"
      className={cn(
        "-outline-offset-3 relative rounded-full border-0 active:not-aria-[haspopup]:translate-y-0",
        active && "bg-muted text-foreground",
        className,
      )}
      {...props}
    >
      <Icon aria-hidden />
      {badgeCount > 0 && (
        <span
          aria-hidden
          className="absolute top-0 right-0 grid h-3.5 min-w-3.5 place-items-center rounded-full bg-foreground px-0.5 text-[9px]/none text-background tabular-nums"
        >
          {badgeCount}
        </span>
      )}
    </Button>
  );
}
