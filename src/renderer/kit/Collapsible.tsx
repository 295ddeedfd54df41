import { Collapsible as BaseCollapsible } from "@base-ui/react/collapsible";
import { ChevronDown, ChevronRight } from "lucide-react";
import { cn, type Styled } from "./classes";

/** A section that opens under its trigger. With `open` the caller decides, else it does itself. */
export const Collapsible = BaseCollapsible.Root;

/** What it holds is there only while it is open. */
export const CollapsibleContent = BaseCollapsible.Panel;

export function CollapsibleTrigger({
  className,
  children,
  ...props
}: Styled<BaseCollapsible.Trigger.Props>) {
  return (
    <BaseCollapsible.Trigger
      className={cn(
        "group/trigger flex h-8 w-full items-center gap-2 rounded-md text-left text-muted-foreground hover:text-foreground data-panel-open:text-foreground",
        className,
      )}
      {...props}
    >
      <span className="min-w-0 flex-1 truncate">{children}</span>
      <ChevronDown className="size-3.5 transition-transform group-data-panel-open/trigger:rotate-180" />
    </BaseCollapsible.Trigger>
  );
}

/** A trigger that is as wide as its words, with the chevron before them. */
export function FoldTrigger({
  className,
  children,
  ...props
}: Styled<BaseCollapsible.Trigger.Props>) {
  return (
    <BaseCollapsible.Trigger
      className={cn(
        "group/trigger flex min-w-0 items-center gap-1.5 rounded-md text-left",
        className,
      )}
      {...props}
    >
      <ChevronRight className="size-3.5 shrink-0 text-muted-foreground transition-transform group-data-panel-open/trigger:rotate-90" />
      {children}
    </BaseCollapsible.Trigger>
  );
}
