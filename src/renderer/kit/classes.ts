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
