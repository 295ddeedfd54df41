import { createStore } from "./store";

export interface Toast {
  id: string;
  type: "SUCCESS" | "ERROR" | "WARNING" | "INFO";
  message: string;
  /** Milliseconds until it goes by itself; with 0 it stays until it is removed. */
  duration?: number;
}

/** In the order they came. */
export const toasts = createStore<Toast[]>([]);

export function removeToast(id: string) {
  toasts.set((shown) => shown.filter((toast) => toast.id !== id));
}

function addToast(toast: Omit<Toast, "id">) {
  const id = Math.random().toString(36).slice(2, 8);
  // What stays until somebody closes it would stand there twice.
  const isAgain = (other: Toast) => other.duration === 0 && other.message === toast.message;
  toasts.set((shown) => [...shown.filter((other) => !isAgain(other)), { ...toast, id }]);
  const { duration = 3000 } = toast;
  if (duration > 0) setTimeout(removeToast, duration, id);
  return id;
}

function raise(type: Toast["type"]) {
  return (message: string, duration?: number) => addToast({ type, message, duration });
}

/** Short notices at the top of the window, from any screen. Each answers the id that removes it. */
export const toast = {
  success: raise("SUCCESS"),
  error: raise("ERROR"),
  warning: raise("WARNING"),
  info: raise("INFO"),
};
