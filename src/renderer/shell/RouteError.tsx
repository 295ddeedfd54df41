import type { ReactNode } from "react";
import { Link, useLocation } from "react-router";
import { useMemberScope } from "@/renderer/client/session/memberScope";
import { ErrorBoundary } from "@/renderer/kit/ErrorBoundary";
import { AppShell } from "./AppShell";

function ErrorMessage({ message }: { message: string }) {
  const inPlugins = useLocation().pathname.startsWith("/plugins");
  return (
    <div className="grid justify-items-start gap-3 px-(--page-gutter) py-6">
      <p role="alert" className="text-destructive">
        {message || "Failed to load page"}
      </p>
      <Link className="text-link hover:underline" to={inPlugins ? "/plugins" : "/feed"}>
        {inPlugins ? "← 插件" : "← Feed"}
      </Link>
    </div>
  );
}

function RouteErrorFallback({ message }: { message: string }) {
  return <AppShell fallback={<ErrorMessage message={message} />} />;
}

/**
 * Shows what went wrong inside the frame, and without it when the frame itself has failed. The next
 * address and the next member are another try; the frame itself stays for all of them.
 */
export function RouteErrorBoundary({ children }: { children: ReactNode }) {
  // Addresses that no link has led to share one key.
  const { key, pathname } = useLocation();
  const place = `${key} ${pathname} ${useMemberScope()}`;
  return (
    <ErrorBoundary
      name="frame"
      place={place}
      draw={(message) => <ErrorMessage message={message} />}
    >
      <ErrorBoundary
        name="desktop-route"
        place={place}
        draw={(message) => <RouteErrorFallback message={message} />}
      >
        {children}
      </ErrorBoundary>
    </ErrorBoundary>
  );
}
