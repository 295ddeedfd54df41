import { Component, type ErrorInfo, type ReactNode } from "react";
import { Link, useLocation } from "react-router";
import { AppShell } from "./AppShell";

interface ErrorBoundaryProps {
  /** The error goes when this changes. */
  place: string;
  draw(message: string): ReactNode;
  children: ReactNode;
}

class ErrorBoundary extends Component<ErrorBoundaryProps, { message: string | null }> {
  override state = { message: null };

  static getDerivedStateFromError(error: unknown) {
    return { message: (error as Error | null)?.message || "Failed to load page" };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error("[desktop-route]", error, componentStack);
  }

  override componentDidUpdate(previous: ErrorBoundaryProps) {
    if (previous.place !== this.props.place && this.state.message !== null) {
      this.setState({ message: null });
    }
  }

  override render() {
    const { message } = this.state;
    return message === null ? this.props.children : this.props.draw(message);
  }
}

function ErrorMessage({ message }: { message: string }) {
  const inPlugins = useLocation().pathname.startsWith("/plugins");
  return (
    <div className="grid justify-items-start gap-3 px-(--page-gutter) py-6">
      <p role="alert" className="text-destructive">
        {message}
      </p>
      <Link className="text-link hover:underline" to={inPlugins ? "/plugins" : "/feed"}>
        {inPlugins ? "← 插件" : "← Feed"}
      </Link>
    </div>
  );
}

export function RouteErrorFallback({ message }: { message: string }) {
  return <AppShell fallback={<ErrorMessage message={message} />} />;
}

/** Shows what went wrong inside the frame, and without it when the frame itself has failed. */
export function RouteErrorBoundary({ children }: { children: ReactNode }) {
  const { key } = useLocation();
  return (
    <ErrorBoundary place={key} draw={(message) => <ErrorMessage message={message} />}>
      <ErrorBoundary place={key} draw={(message) => <RouteErrorFallback message={message} />}>
        {children}
      </ErrorBoundary>
    </ErrorBoundary>
  );
}
