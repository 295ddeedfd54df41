import type { ReactElement, ReactNode } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Waiting } from "@/renderer/kit/Status";
import { WorkspaceError } from "@/renderer/kit/WorkspacePage";
import { formatApiError } from "./errors";
import type { Loaded } from "./loader";

interface LoadedContentProps {
  /** What `useLoaded` has answered. */
  of: Loaded<unknown> & { reload(): void };
  /** What to say when there is nothing to show; false while there is something. */
  empty?: ReactNode;
  /** Stands for the content of a first load that takes longer: what it looks like, or what is awaited. */
  placeholder?: ReactElement | string;
  /** What could not be loaded, where the place does not tell; the reason follows it. */
  failure?: string;
  /** For the error and the line of text. */
  className?: string;
  children?: ReactNode;
}

/**
 * Shows what has been loaded once it is there, and says before that how the load stands. A failed
 * load offers a retry, and leaves what was there before in place. That there is nothing is only
 * said after a load has said so.
 */
export function LoadedContent(props: LoadedContentProps) {
  const { of, empty, placeholder, failure, className, children } = props;
  const { value, error, loading, outdated, reload } = of;
  const { locale } = useLocale();
  const text = getDesktopShellMessages(locale);
  const failed = error !== undefined;
  const isKnown = value !== undefined && !(empty && (failed || outdated));
  const reason = formatApiError(error, locale);

  return (
    <>
      {failed && (
        <WorkspaceError
          message={failure ? `${failure}: ${reason}` : reason}
          retryLabel={text.refresh}
          pending={loading}
          onRetry={reload}
          className={className}
        />
      )}
      {isKnown && (empty || children)}
      {!isKnown &&
        !failed &&
        loading &&
        (typeof placeholder === "object" ? (
          <>
            <div className="animate-late">{placeholder}</div>
            <Waiting className="sr-only">{text.loading}</Waiting>
          </>
        ) : (
          <Waiting className={className}>{placeholder ?? text.loading}</Waiting>
        ))}
    </>
  );
}
