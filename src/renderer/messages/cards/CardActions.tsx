import { Check, type LucideIcon, X } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { Spinner } from "@/renderer/kit/Status";
import { useJustShown } from "@/renderer/kit/settled";

interface FootProps extends ComponentProps<"footer"> {
  /** Why the last try has failed. */
  error?: string | null;
}

function Foot({ error, className, children, ...props }: FootProps) {
  return (
    <footer className={cn("flex flex-wrap items-center gap-2 border-t px-3", className)} {...props}>
      {children}
      {error && (
        <p role="alert" className="wrap-anywhere basis-full text-destructive text-xs">
          {error}
        </p>
      )}
    </footer>
  );
}

/** What the user can do with a card, at its foot. It comes by itself, as part of an answer. */
export function CardActions(props: Omit<FootProps, "className">) {
  return (
    <Foot data-settling={useJustShown("actions") || undefined} className="py-2.5" {...props} />
  );
}

interface CardButtonProps extends ComponentProps<typeof Button> {
  icon?: LucideIcon;
  /** What the button says while its action runs, and false otherwise. */
  running?: string | false;
}

export function CardButton(props: CardButtonProps) {
  const { icon: Icon, running = false, disabled, className, children, ...rest } = props;
  return (
    <Button
      size="sm"
      className={cn("max-w-full whitespace-normal", className)}
      disabled={disabled || !!running}
      {...rest}
    >
      {running ? <Spinner className="border-current/30 border-t-current" /> : Icon && <Icon />}
      {running || children}
    </Button>
  );
}

interface CardOutcomeProps extends Omit<FootProps, "className"> {
  refused?: boolean;
  /** What can still be done, at the far end. */
  aside?: ReactNode;
}

/** Takes the place of the actions once the card's matter is settled. */
export function CardOutcome({ refused = false, error, aside, children }: CardOutcomeProps) {
  const Icon = refused ? X : Check;
  return (
    <Foot error={error} className="min-h-10 py-1.5">
      <p
        className={cn(
          "flex min-w-0 flex-1 items-center gap-2",
          refused ? "text-destructive" : "text-success",
        )}
      >
        <Icon />
        {children}
      </p>
      {aside}
    </Foot>
  );
}
