import { EventSourceParserStream } from "eventsource-parser/stream";
import { notificationsStreamUrl } from "@/bridge/serviceAddresses";
import { streamFromHost } from "@/renderer/client/hostStream";
import { bearerHeaders } from "@/renderer/client/http";
import { callService } from "@/renderer/client/session/calls";

/**
 * Calls back whenever the service tells of a new notification. It settles when the stream ends, fails
 * when that breaks, and is not opened again: whoever listens also asks for the list from time to time.
 */
export async function subscribeNotificationStream(onCreated: () => void, signal: AbortSignal) {
  const headers = await callService(async (credentials) => bearerHeaders(credentials));
  const request = {
    url: notificationsStreamUrl(),
    headers: { ...headers, Accept: "text/event-stream" },
  };
  const reply = await streamFromHost(request, signal);
  if (!reply.ok) throw new Error(`notifications stream HTTP ${reply.status}`);
  await reply.body
    ?.pipeThrough(new TextDecoderStream())
    .pipeThrough(new EventSourceParserStream())
    .pipeTo(
      new WritableStream({
        write({ event }) {
          if (event === "notification.created") onCreated();
        },
      }),
    );
}
