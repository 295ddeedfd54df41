import type { ComponentProps } from "react";
import { cn } from "@/renderer/kit/classes";
import { Input } from "@/renderer/kit/Input";
import { Textarea } from "@/renderer/kit/Textarea";

/** A field for one line. Who may not write in it can't move along the line, and so sees it whole. */
export function LineField({ className, ...props }: ComponentProps<typeof Input>) {
  if (!props.disabled) return <Input className={className} {...props} />;
  const { id, value, placeholder, "aria-label": label } = props;
  return (
    <Textarea
      disabled
      {...{ id, value, placeholder }}
      aria-label={label}
      rows={1}
      className={cn("min-h-9 py-[0.4rem]", className)}
    />
  );
}
