import { bearerHeaders } from "@/renderer/client/http";
import { parseRecord } from "@/renderer/client/serviceRecords";
import { callService } from "@/renderer/client/session/calls";

/**
 * Calls back with all that the service tells of notifications: the name of what has happened, such
 * as "notification.created", and what is said of it. It settles when the stream ends, fails when
 * that breaks, and is not opened again: whoever listens also asks for the list from time to time.
 */
export async function subscribeNotificationStream(
  onEvent: (name: string, data: unknown) => void,
  signal: AbortSignal,
) {
  const headers = await callService(async (credentials) => bearerHeaders(credentials));
  signal.throwIfAborted();
  const unsubscribe = window.api?.onNotificationEvent(({ name, data }) =>
    onEvent(name, parseRecord(data) ?? data),
  );
  signal.addEventListener("abort", () => {
    unsubscribe?.();
    void window.api?.followNotifications(null);
  });
  await window.api?.followNotifications(headers);
}
