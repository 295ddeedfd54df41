import { Field } from "@base-ui/react/field";
import type { ComponentProps } from "react";
import { cn, fieldClasses } from "./classes";

/** A field for several lines. It grows with its text as far as its classes let it. */
export function Textarea({ className, ...props }: ComponentProps<"textarea">) {
  return (
    <Field.Control
      render={<textarea />}
      className={cn(
        "field-sizing-content block min-h-20 w-full resize-none rounded-lg bg-transparent px-3 py-2 leading-[1.6]",
        fieldClasses,
        className,
      )}
      // Typed for an input, whichever element is drawn.
      {...(props as Field.Control.Props)}
    />
  );
}
