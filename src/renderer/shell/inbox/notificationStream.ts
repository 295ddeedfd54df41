import { EventSourceParserStream } from "eventsource-parser/stream";
import { bearerHeaders } from "@/renderer/client/http";
import { notificationsStreamUrl } from "@/renderer/client/notifications";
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
  const reply = await fetch(notificationsStreamUrl(), {
    headers: { ...headers, Accept: "text/event-stream" },
    signal,
  });
  if (!reply.ok || !reply.body) throw new Error(`notifications stream HTTP ${reply.status}`);
  const events = reply.body
    .pipeThrough(new TextDecoderStream())
    .pipeThrough(new EventSourceParserStream());
  for await (const { event = "message", data } of events) onEvent(event, parseRecord(data) ?? data);
}
