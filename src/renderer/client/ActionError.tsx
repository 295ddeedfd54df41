import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { formatApiError } from "./errors";

interface ActionErrorProps {
  /** What `useAction` has kept; nothing is shown without one. */
  error: unknown;
  className?: string;
}

/** Why the last thing that the user ordered has failed. */
export function ActionError({ error, className }: ActionErrorProps) {
  const { locale } = useLocale();
  if (error === undefined) return null;
  return (
    <p role="alert" className={cn("wrap-anywhere whitespace-pre-line text-destructive", className)}>
      {formatApiError(error, locale)}
    </p>
  );
}
