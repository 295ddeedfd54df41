import type { ReactNode } from "react";
import { Link, useLocation } from "react-router";
import { AppShell } from "./AppShell";
import { FramePart } from "./FramePart";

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

/** Shows what went wrong inside the frame, and without it when the frame itself has failed. */
export function RouteErrorBoundary({ children }: { children: ReactNode }) {
  return (
    <FramePart name="frame" draw={(message) => <ErrorMessage message={message} />}>
      <FramePart name="desktop-route" draw={(message) => <RouteErrorFallback message={message} />}>
        {children}
      </FramePart>
    </FramePart>
  );
}
