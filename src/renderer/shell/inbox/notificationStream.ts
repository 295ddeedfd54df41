import { EventSourceParserStream } from "eventsource-parser/stream";
import { bearerHeaders } from "@/renderer/client/http";
import { notificationsStreamUrl } from "@/renderer/client/notifications";
import { callService } from "@/renderer/client/session/calls";

/**
 * Calls back whenever the service tells of a new notification. It settles when the stream ends
 * and is not opened again: whoever listens also asks for the list from time to time.
 */
export async function subscribeNotificationStream(onCreated: () => void, signal: AbortSignal) {
  const headers = await callService(async (credentials) => bearerHeaders(credentials));
  const reply = await fetch(notificationsStreamUrl(), {
    headers: { ...headers, Accept: "text/event-stream" },
    signal,
  });
  if (!reply.ok || !reply.body) throw new Error(`notifications stream HTTP ${reply.status}`);
  const events = reply.body
    .pipeThrough(new TextDecoderStream())
    .pipeThrough(new EventSourceParserStream());
  for await (const { event } of events) if (event === "notification.created") onCreated();
}
