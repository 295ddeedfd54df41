import { bearerHeaders } from "@/renderer/client/http";
import { callService } from "@/renderer/client/session/calls";

/**
 * Calls back whenever the service tells of a new notification. It settles when the stream ends, fails
 * when that breaks, and is not opened again: whoever listens also asks for the list from time to time.
 */
export async function subscribeNotificationStream(onCreated: () => void, signal: AbortSignal) {
  const headers = await callService(async (credentials) => bearerHeaders(credentials));
  signal.throwIfAborted();
  const unsubscribe = window.api?.onNotificationCreated(onCreated);
  signal.addEventListener("abort", () => {
    unsubscribe?.();
    void window.api?.followNotifications(null);
  });
  await window.api?.followNotifications(headers);
}
