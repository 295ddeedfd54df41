import type { ComponentProps } from "react";
import { Button } from "./Button";
import { cn } from "./classes";
import { Tooltip } from "./Tooltip";

interface IconButtonProps extends ComponentProps<typeof Button> {
  /** Says what the icon means: the tooltip's text and the button's name. */
  label: string;
}

/** A quiet button with an icon and no word. It says what it is for while it is disabled, too. */
export function IconButton({ label, className, ...props }: IconButtonProps) {
  return (
    <Tooltip text={label}>
      <Button
        variant="ghost"
        size="icon-sm"
        aria-label={label}
        focusableWhenDisabled
        className={cn(
          "aria-disabled:pointer-events-auto aria-disabled:hover:bg-transparent",
          className,
        )}
        {...props}
      />
    </Tooltip>
  );
}
