import { Field as BaseField } from "@base-ui/react/field";
import type { ReactNode } from "react";
import { cn } from "./classes";

interface FieldProps {
  label: ReactNode;
  /** Says what is expected, as long as nothing is wrong. */
  hint?: ReactNode;
  /** What is wrong with the content. */
  error?: ReactNode;
  required?: boolean;
  className?: string;
  /** One control of the kit; it is named and explained by the texts around it. */
  children: ReactNode;
}

/** A control with its label above and a hint or an error below. */
export function Field({ label, hint, error, required, className, children }: FieldProps) {
  return (
    <BaseField.Root
      invalid={Boolean(error)}
      className={cn("grid grid-cols-1 content-start gap-1", className)}
    >
      <BaseField.Label className="w-fit text-soft-foreground">
        {label}
        {required && <span aria-hidden> *</span>}
      </BaseField.Label>
      {children}
      {hint && !error && (
        <BaseField.Description className="text-muted-foreground text-xs/5">
          {hint}
        </BaseField.Description>
      )}
      <BaseField.Error match={Boolean(error)} role="alert" className="text-destructive text-xs/5">
        {error}
      </BaseField.Error>
    </BaseField.Root>
  );
}
