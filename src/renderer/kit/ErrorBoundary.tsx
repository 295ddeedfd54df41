import { Component, type ErrorInfo, type ReactNode } from "react";

interface ErrorBoundaryProps {
  /** Says in the log what has failed. */
  name: string;
  /** What is drawn; the error goes when this changes. */
  place: string;
  draw(message: string): ReactNode;
  children: ReactNode;
}

/** Keeps a fault in what it holds from taking the rest of the screen along. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { message: string | null }> {
  override state = { message: null };

  static getDerivedStateFromError(error: unknown) {
    return { message: (error as Error | null)?.message ?? "" };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error(`[${this.props.name}]`, error, componentStack);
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
