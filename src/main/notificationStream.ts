import { EventSourceParserStream } from "eventsource-parser/stream";
import { operations } from "@/bridge/contract";
import { notificationsStreamUrl } from "@/bridge/serviceAddresses";
import { sendToPage } from "./bridge";
import { systemFetch } from "./systemNetwork";

let stream = new AbortController();

/** The page has six connections to the service, and as many panes that may wait for an answer. */
export async function followNotifications(headers: Record<string, string> | null) {
  stream.abort();
  if (!headers) return;
  stream = new AbortController();
  const reply = await systemFetch(notificationsStreamUrl(), {
    headers: { ...headers, Accept: "text/event-stream" },
    signal: stream.signal,
  });
  if (!reply.ok || !reply.body) throw new Error(`notifications stream HTTP ${reply.status}`);
  const events = reply.body
    .pipeThrough(new TextDecoderStream())
    .pipeThrough(new EventSourceParserStream());
  for await (const { event } of events) {
    if (event === "notification.created") sendToPage(operations.onNotificationCreated);
  }
}
