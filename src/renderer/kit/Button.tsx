import { Button as BaseButton } from "@base-ui/react/button";
import { mergeProps } from "@base-ui/react/merge-props";
import { cva, type VariantProps } from "class-variance-authority";
import { type FocusEvent, useState } from "react";
import { cn } from "./classes";
import { Spinner } from "./Status";

/** Also dresses links as buttons: `cn(buttonVariants({ variant: "ghost" }), "…")`. */
export const buttonVariants = cva(
  [
    "inline-flex shrink-0 select-none items-center justify-center whitespace-nowrap border border-transparent font-medium leading-none transition-colors",
    "focus-visible:border-ring active:not-aria-[haspopup]:translate-y-px",
    "disabled:pointer-events-none disabled:opacity-50 aria-disabled:pointer-events-none aria-disabled:opacity-50",
    "aria-invalid:border-destructive aria-invalid:outline-3 aria-invalid:outline-destructive/20",
    "[&_svg]:pointer-events-none [&_svg]:shrink-0",
  ],
  {
    variants: {
      variant: {
        default: "bg-primary text-primary-foreground shadow-control hover:bg-primary-hover",
        outline:
          "border-input bg-background shadow-control hover:bg-muted hover:text-foreground aria-expanded:bg-muted aria-expanded:text-foreground",
        secondary:
          "bg-secondary text-secondary-foreground hover:bg-secondary/80 aria-expanded:bg-secondary",
        ghost:
          "text-muted-foreground hover:bg-muted hover:text-foreground aria-expanded:bg-muted aria-expanded:text-foreground",
        destructive:
          "bg-destructive/10 text-destructive hover:bg-destructive/20 focus-visible:border-destructive/40 outline-destructive/25",
        link: "text-primary underline-offset-4 hover:underline",
      },
      // Below 640 px the small ones grow, so that fingers hit them.
      size: {
        default: "h-9 gap-1.5 rounded-lg px-4 text-sm/none",
        xs: "h-9 gap-1 rounded-md px-2 text-xs/none sm:h-6 [&_svg:not([class*='size-'])]:size-3 [&_svg]:stroke-2",
        sm: "h-11 gap-1 rounded-md px-3 text-xs/none sm:h-8 [&_svg:not([class*='size-'])]:size-3.5",
        lg: "h-11 gap-1.5 rounded-lg px-6 text-sm/none sm:h-10",
        "timeline-xs": "h-6 gap-0.5 rounded-md px-1.5 text-3xs/none",
        "timeline-sm": "h-7 gap-0.5 rounded-md px-2 text-2xs/none",
        icon: "size-11 rounded-lg text-sm/none sm:size-9",
        "icon-xs":
          "size-9 rounded-md text-sm/none sm:size-6 [&_svg:not([class*='size-'])]:size-3.5",
        "icon-sm": "size-11 rounded-md text-sm/none sm:size-8",
        "icon-lg": "size-11 rounded-lg text-sm/none sm:size-10",
      },
    },
    defaultVariants: { variant: "default", size: "default" },
  },
);

interface ButtonProps extends BaseButton.Props, VariantProps<typeof buttonVariants> {
  className?: string;
  /** Shows a spinner in the button's own width and takes no presses. */
  busy?: boolean;
}

/**
 * Keeps the keyboard in its place: one that is disabled while it has the focus keeps it, and one that
 * works takes it back from the dialog in which the work was confirmed.
 */
export function Button({
  variant,
  size,
  className,
  busy = false,
  disabled,
  focusableWhenDisabled,
  children,
  ...props
}: ButtonProps) {
  const [hasFocus, setHasFocus] = useState(false);
  // When the whole window loses the focus, its button still has it on the way back.
  const follow = ({ currentTarget }: FocusEvent) =>
    setHasFocus(currentTarget === document.activeElement);
  return (
    <BaseButton
      data-slot="button"
      className={cn(
        buttonVariants({ variant, size }),
        // The second press of a double click stays here, too, and takes the focus nowhere else.
        busy && "relative aria-disabled:pointer-events-auto",
        className,
      )}
      disabled={busy || disabled}
      focusableWhenDisabled={busy || hasFocus || focusableWhenDisabled}
      aria-busy={busy || undefined}
      {...mergeProps<typeof BaseButton>({ onFocus: follow, onBlur: follow }, props)}
    >
      {busy ? (
        <>
          <span className="contents text-transparent *:opacity-0">{children}</span>
          <Spinner className="absolute border-current/30 border-t-current" />
        </>
      ) : (
        children
      )}
    </BaseButton>
  );
}
