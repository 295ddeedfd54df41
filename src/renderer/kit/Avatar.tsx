import type { ReactNode } from "react";
import { cn } from "./classes";
import { Emblem } from "./images/Emblem";

interface AvatarProps {
  src?: string | null;
  /** An initial or a glyph, shown where there is no picture or it cannot be loaded. */
  children?: ReactNode;
  className?: string;
}

/** A round picture. It stands beside the name, so it has none of its own. */
export function Avatar({ src, children, className }: AvatarProps) {
  return (
    <span
      className={cn(
        "-outline-offset-1 grid size-7 shrink-0 place-items-center overflow-hidden rounded-full bg-muted font-medium text-muted-foreground text-xs outline outline-foreground/8",
        className,
      )}
    >
      <Emblem src={src} className="size-full object-cover">
        {children}
      </Emblem>
    </span>
  );
}
