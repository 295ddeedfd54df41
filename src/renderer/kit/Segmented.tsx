import { Radio } from "@base-ui/react/radio";
import { RadioGroup } from "@base-ui/react/radio-group";
import { cn, type Styled } from "./classes";

/** The band on which the choices stand. */
export const segmentBandClasses = "inline-flex flex-wrap gap-0.5 rounded-lg bg-muted p-0.5";

export function segmentClasses(chosen: boolean) {
  return cn(
    "inline-flex h-6 shrink-0 select-none items-center gap-1 whitespace-nowrap rounded-md px-2.5 text-muted-foreground text-xs/none transition-colors hover:text-foreground",
    "data-disabled:pointer-events-none data-disabled:opacity-50",
    chosen && "bg-raised text-foreground shadow-card ring-[0.5px] ring-border-strong",
  );
}

/** A few choices side by side, one of them chosen. */
export function Segmented<Value>({ className, ...props }: Styled<RadioGroup.Props<Value>>) {
  return <RadioGroup className={cn(segmentBandClasses, className)} {...props} />;
}

export function Segment<Value>({ className, ...props }: Styled<Radio.Root.Props<Value>>) {
  return (
    <Radio.Root className={({ checked }) => cn(segmentClasses(checked), className)} {...props} />
  );
}
