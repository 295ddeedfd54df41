import { cva, type VariantProps } from "class-variance-authority";
import type { ComponentProps } from "react";
import { cn } from "./classes";

const badgeVariants = cva(
  "inline-flex h-4.5 shrink-0 items-center whitespace-nowrap rounded-sm border px-1.5 font-medium text-2xs tracking-[0.04em]",
  {
    variants: {
      variant: {
        default: "bg-surface-secondary text-muted-foreground",
        secondary: "bg-surface-secondary text-muted-foreground",
        outline: "text-muted-foreground",
        destructive: "border-destructive/25 bg-destructive/10 text-destructive",
      },
    },
    defaultVariants: { variant: "default" },
  },
);

/** A small label. */
export function Badge({
  variant,
  className,
  ...props
}: ComponentProps<"span"> & VariantProps<typeof badgeVariants>) {
  return <span className={cn(badgeVariants({ variant }), className)} {...props} />;
}
