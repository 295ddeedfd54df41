import { type ReactNode, useState } from "react";
import { cn } from "./classes";

interface AvatarProps {
  src?: string | null;
  /** An initial or a glyph, shown where there is no picture or it cannot be loaded. */
  children?: ReactNode;
  className?: string;
}

/** A round picture. It stands beside the name, so it has none of its own. */
export function Avatar({ src, children, className }: AvatarProps) {
  const [broken, setBroken] = useState<string>();
  return (
    <span
      className={cn(
        "-outline-offset-1 grid size-7 shrink-0 place-items-center overflow-hidden rounded-full bg-muted font-medium text-muted-foreground text-xs outline outline-foreground/8",
        className,
      )}
    >
      {src && src !== broken ? (
        <img
          src={src}
          alt=""
          referrerPolicy="no-referrer"
          className="size-full object-cover"
          onError={() => setBroken(src)}
        />
      ) : (
        children
      )}
    </span>
  );
}
