import type { ComponentProps } from "react";
import { cn } from "./classes";

/** Names a control. It grows pale with the control that stands before it, or with its group. */
export function Label({ className, ...props }: ComponentProps<"label">) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the caller names the control or holds it
    <label
      data-slot="label"
      className={cn(
        "flex select-none items-center gap-2 font-medium peer-disabled:opacity-50 in-data-disabled:pointer-events-none in-data-disabled:opacity-50",
        className,
      )}
      {...props}
    />
  );
}
