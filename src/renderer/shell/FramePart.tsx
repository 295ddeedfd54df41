import type { ReactNode } from "react";
import { useLocation } from "react-router";
import { useMemberScope } from "@/renderer/client/session/memberScope";
import { useLocale } from "@/renderer/i18n/locale";
import { getNotificationUiMessages } from "@/renderer/i18n/notifications";
import { ErrorBoundary } from "@/renderer/kit/ErrorBoundary";

function LoadFailed() {
  const text = getNotificationUiMessages(useLocale().locale);
  return (
    <p role="alert" className="px-2 py-1 text-destructive text-xs">
      {text.loadFailed}
    </p>
  );
}

interface FramePartProps {
  /** Says in the log what has failed. */
  name: string;
  children: ReactNode;
}

/** Is drawn anew for each member. It fails by itself, and is tried again on the next screen. */
export function FramePart({ name, children }: FramePartProps) {
  const { key: place } = useLocation();
  return (
    <ErrorBoundary key={useMemberScope()} name={name} place={place} draw={() => <LoadFailed />}>
      {children}
    </ErrorBoundary>
  );
}
