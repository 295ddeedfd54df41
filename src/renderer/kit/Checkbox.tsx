import { Checkbox as BaseCheckbox } from "@base-ui/react/checkbox";
import { Check } from "lucide-react";
import { cn, type Styled } from "./classes";

/** Inside a label, a press on the label counts as well. */
export function Checkbox({ className, ...props }: Styled<BaseCheckbox.Root.Props>) {
  return (
    <BaseCheckbox.Root
      className={cn(
        "grid size-4 shrink-0 place-items-center rounded-sm border border-faint bg-background text-primary-foreground shadow-control transition-colors",
        "focus-visible:border-ring data-checked:border-primary data-checked:bg-primary data-disabled:opacity-50",
        className,
      )}
      {...props}
    >
      <BaseCheckbox.Indicator>
        <Check className="size-3 stroke-3" />
      </BaseCheckbox.Indicator>
    </BaseCheckbox.Root>
  );
}
