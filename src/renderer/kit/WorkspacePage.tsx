import { CircleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "./Button";
import { cn } from "./classes";
import { useSpoken } from "./spoken";

const columns = {
  default: "max-w-[calc(var(--page-column)+2*var(--page-gutter))]",
  detail: "max-w-[calc(var(--detail-column)+2*var(--page-gutter))]",
  full: "",
};

interface WorkspacePageProps {
  children: ReactNode;
  /** The column that it keeps to. "detail" has room beside a text; "full" takes the whole width. */
  variant?: keyof typeof columns;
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
        fill ? "h-full min-h-0" : ["mx-auto gap-5 px-(--page-gutter) pt-6 pb-8", columns[variant]],
        className,
      )}
    >
      {children}
    </div>
  );
}

interface WorkspaceHeaderProps {
  title: string;
  description?: string;
  actions?: ReactNode;
}

export function WorkspaceHeader({ title, description, actions }: WorkspaceHeaderProps) {
  return (
    <header className="flex flex-wrap items-end gap-2">
      <div className="grow">
        <h1 className="text-page tracking-[-0.01em]">{title}</h1>
        {description && <p className="text-muted-foreground">{description}</p>}
      </div>
      {actions && <div className="ml-auto flex items-center gap-2">{actions}</div>}
    </header>
  );
}

interface WorkspaceEmptyProps {
  title: string;
  description: string;
  /** Nothing else is on the screen, which is called like this. */
  isScreen?: boolean;
}

/** Says what is missing and what to do about it. */
export function WorkspaceEmpty({ title, description, isScreen = false }: WorkspaceEmptyProps) {
  const Title = isScreen ? "h1" : "b";
  const words = useSpoken<HTMLDivElement>();
  return (
    <div
      // The title of a screen is said by itself.
      ref={isScreen ? undefined : words}
      className="grid min-h-44 place-content-center gap-0.5 rounded-xl border bg-surface p-4 text-center"
    >
      <Title className="text-sm">{title}</Title>
      <p className="max-w-120 text-muted-foreground">{description}</p>
    </div>
  );
}

interface WorkspaceErrorProps {
  message: string;
  retryLabel: string;
  onRetry(): void;
  pending?: boolean;
  className?: string;
}

export function WorkspaceError({
  message,
  retryLabel,
  onRetry,
  pending = false,
  className,
}: WorkspaceErrorProps) {
  return (
    <div
      role="alert"
      className={cn(
        "flex flex-wrap items-center gap-2.5 rounded-lg border border-destructive/28 bg-[color-mix(in_oklab,var(--destructive)_6%,var(--background))] py-2 pr-2 pl-3",
        className,
      )}
    >
      <CircleAlert aria-hidden className="size-4.5 text-destructive" />
      <span className="wrap-anywhere min-w-0 flex-1 basis-40">{message}</span>
      <Button
        variant="ghost"
        size="sm"
        className="ml-auto"
        // A retry is no reason to tell the error again.
        aria-live="off"
        busy={pending}
        onClick={onRetry}
      >
        {retryLabel}
      </Button>
    </div>
  );
}
