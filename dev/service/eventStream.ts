interface Stream {
  send: (text: string) => void;
  end: () => void;
  /** Aborts when the stream has ended or its reader has gone. */
  ended: AbortSignal;
}

/** A reply of server-sent events that stays open until somebody ends it. */
export function eventStream(
  write: (stream: Stream) => void,
  headers?: Record<string, string>,
): Response {
  const ended = new AbortController();
  const encoder = new TextEncoder();
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      write({
        send: (text) => {
          if (!ended.signal.aborted) controller.enqueue(encoder.encode(text));
        },
        end: () => {
          if (ended.signal.aborted) return;
          ended.abort();
          controller.close();
        },
        ended: ended.signal,
      });
    },
    cancel: () => ended.abort(),
  });
  return new Response(body, {
    headers: {
      "Content-Type": "text/event-stream",
      "Cache-Control": "no-cache",
      Connection: "keep-alive",
      "X-Accel-Buffering": "no",
      ...headers,
    },
  });
}
