import { Radio } from "@base-ui/react/radio";
import { RadioGroup } from "@base-ui/react/radio-group";
import type { ReactNode } from "react";
import { cn, type Styled } from "./classes";
import { Label } from "./Label";

/** A few choices one under the other, each with its words. As in any field, Enter sends the form. */
export function RadioChoices<Value>({ className, ...props }: Styled<RadioGroup.Props<Value>>) {
  return (
    <RadioGroup
      className={cn("grid gap-2", className)}
      onKeyDown={({ key, currentTarget }) => {
        if (key === "Enter") currentTarget.closest("form")?.requestSubmit();
      }}
      {...props}
    />
  );
}

export function RadioChoice({ value, children }: { value: unknown; children: ReactNode }) {
  return (
    <Label className="gap-2.5 font-normal">
      <Radio.Root
        value={value}
        className="grid size-4 shrink-0 place-items-center rounded-full border border-faint bg-background shadow-control transition-colors focus-visible:border-ring data-checked:border-primary data-disabled:opacity-50"
      >
        <Radio.Indicator className="size-2 rounded-full bg-primary" />
      </Radio.Root>
      {children}
    </Label>
  );
}
