import type { LucideIcon } from "lucide-react";
import { createContext, type ReactNode, useContext, useEffect } from "react";
import { cn } from "@/renderer/kit/classes";
import { Spinner } from "@/renderer/kit/Status";
import { say } from "@/renderer/kit/spoken";

/** Names and addresses that are copied to the letter. */
export const codeClasses =
  "rounded-sm bg-surface-secondary px-1 py-0.5 font-mono text-xs wrap-anywhere";

/** The title that a card had before. With its state it may change its frame, which would forget it. */
export const LastTitleContext = createContext<{ title?: string }>({});

interface CardFrameProps {
  icon: LucideIcon;
  /** The icon's colour while there is something to do or to see. */
  iconClass?: string;
  title: string;
  /** Nothing can come of the card any more. */
  inactive?: boolean;
  /** Something runs that the user has to wait for. */
  busy?: boolean;
  children: ReactNode;
}

/** What all cards are drawn in: a head, which tells what has come of the card, and whatever stands below. */
export function CardFrame(props: CardFrameProps) {
  const { icon: Icon, iconClass = "text-info", title, inactive = false, busy = false } = props;
  const last = useContext(LastTitleContext);
  useEffect(() => {
    const isNews = last.title !== undefined && last.title !== title;
    last.title = title;
    if (isNews) return say(title);
  }, [last, title]);
  return (
    <article
      aria-label={title}
      aria-busy={busy}
      className={cn("w-full overflow-hidden rounded-xl border bg-card", !inactive && "shadow-card")}
    >
      <header
        className={cn(
          "flex items-center gap-2 border-b bg-card-header px-3 py-2",
          inactive && "text-muted-foreground",
        )}
      >
        <Icon className={inactive ? undefined : iconClass} />
        <b className="min-w-0 flex-1">{title}</b>
        {busy && <Spinner />}
      </header>
      {props.children}
    </article>
  );
}

export function CardBody({ children }: { children: ReactNode }) {
  return <div className="grid grid-cols-1 gap-3 p-3 wrap-anywhere">{children}</div>;
}

export function CardFields({ children }: { children: ReactNode }) {
  return <div className="grid gap-1">{children}</div>;
}

/** A fact with its name before it. */
export function CardField({ label, children }: { label: string; children: ReactNode }) {
  return (
    <p>
      <span className="text-muted-foreground">{label}：</span>
      {children}
    </p>
  );
}
