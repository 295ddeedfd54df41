import { cn, popupRowClasses } from "@/renderer/kit/classes";

/** A row to press in one of the composer's panels. */
export const panelRowClasses = cn(
  popupRowClasses,
  "hover:bg-accent hover:text-accent-foreground focus-visible:bg-accent disabled:pointer-events-none disabled:opacity-50",
);

export const panelHintClasses = "px-2 py-1.5 text-muted-foreground text-xs";
