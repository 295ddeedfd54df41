import { type ClassValue, clsx } from "clsx";
import { extendTailwindMerge } from "tailwind-merge";

// Without this the merger takes our own sizes for colours and shadows for shadow colours.
const merge = extendTailwindMerge({
  extend: {
    theme: {
      text: ["3xs", "2xs", "ui", "page", "greeting"],
      radius: ["sheet"],
      shadow: ["sheet", "card", "control", "popover", "dialog"],
    },
  },
});

/** Joins class names; where two set the same thing, the later one wins. */
export function cn(...classes: ClassValue[]) {
  return merge(clsx(classes));
}

/** The properties of a drawn part whose classes its caller may add to. */
export type Styled<Props> = Props & { className?: string };

/** The frame that text fields and selects share. */
export const fieldClasses =
  "border border-input text-foreground text-sm shadow-control transition-colors focus-visible:border-ring outline-ring focus-visible:outline-1 disabled:cursor-not-allowed disabled:opacity-50 aria-invalid:border-destructive aria-invalid:outline-1 aria-invalid:outline-destructive";

/** What lies on top for a moment: menus, selects, popovers. It grows out of its trigger. */
export const popupClasses = [
  "origin-(--transform-origin) rounded-xl bg-popover text-popover-foreground shadow-popover outline-none",
  "transition-[opacity,scale,translate] duration-(--motion-popup) ease-out",
  "data-starting-style:scale-95 data-starting-style:opacity-0 data-ending-style:scale-95 data-ending-style:opacity-0",
  "data-[side=bottom]:data-starting-style:-translate-y-1 data-[side=top]:data-starting-style:translate-y-1",
  "data-[side=right]:data-starting-style:-translate-x-1 data-[side=left]:data-starting-style:translate-x-1",
];

/** A row of a menu or a select. */
export const popupRowClasses =
  "flex min-h-7.5 w-full select-none items-center gap-2 rounded-lg px-2 py-1 text-ui outline-none data-disabled:pointer-events-none data-highlighted:bg-accent data-highlighted:text-accent-foreground data-disabled:opacity-50 [&_svg]:pointer-events-none [&_svg]:text-muted-foreground";
