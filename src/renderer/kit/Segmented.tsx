import { Radio } from "@base-ui/react/radio";
import { RadioGroup } from "@base-ui/react/radio-group";
import { cn, type Styled } from "./classes";

/** A few choices side by side, one of them chosen. */
export function Segmented<Value>({ className, ...props }: Styled<RadioGroup.Props<Value>>) {
  return (
    <RadioGroup
      className={cn("inline-flex gap-0.5 rounded-lg bg-muted p-0.5", className)}
      {...props}
    />
  );
}

export function Segment<Value>({ className, ...props }: Styled<Radio.Root.Props<Value>>) {
  return (
    <Radio.Root
      className={cn(
        "inline-flex h-6 shrink-0 select-none items-center gap-1 whitespace-nowrap rounded-md px-2.5 text-muted-foreground text-xs/none transition-colors hover:text-foreground",
        "data-checked:bg-raised data-checked:text-foreground data-checked:shadow-card data-checked:ring-[0.5px] data-checked:ring-border-strong",
        "data-disabled:pointer-events-none data-disabled:opacity-50",
        className,
      )}
      {...props}
    />
  );
}
