import { Readable } from "node:stream";
import type { IncomingMessage, Net, Session } from "electron";

/** A file on its way out. */
export interface SentFile {
  bytes: Buffer<ArrayBuffer>;
  /** Hears how much has gone out to the network, from 0 to 1. */
  onSent(share: number): void;
}

const PIECE = 16_384;

/**
 * A file for Node's `fetch`, which takes each piece once the network has room for it, and ends a request
 * of which it could pass on none for five minutes. A stream would do, but could not be sent again.
 */
export function inPieces({ bytes, onSent }: SentFile, signal?: AbortSignal | null): Blob {
  function stream() {
    let taken = 0;
    return new ReadableStream(
      {
        pull(pieces) {
          // Node would go on to take all the rest, and only then let go of it.
          signal?.throwIfAborted();
          onSent(taken / bytes.length);
          if (taken === bytes.length) return pieces.close();
          const piece = bytes.subarray(taken, taken + PIECE);
          taken += piece.length;
          pieces.enqueue(piece);
        },
      },
      { highWaterMark: 0 },
    );
  }
  return Object.assign(new Blob([bytes]), { stream });
}

interface ChromiumOrder extends RequestInit {
  net: Pick<Net, "request">;
  session: Session;
  url: string;
  file: SentFile;
}

const LOOK_MS = 200;

/** Replies that may have no body, not even an empty one. */
const BODYLESS = [204, 205, 304];

/** Chromium's `fetch` reads a file whole before any of it goes out. Only a request of its own tells more. */
export async function sendByChromium(order: ChromiumOrder): Promise<Response> {
  const { net, file, signal, headers, url, method, session } = order;
  signal?.throwIfAborted();
  const sending = net.request({
    url,
    method,
    session,
    headers: Object.fromEntries(new Headers(headers)),
    credentials: "omit",
    redirect: "error",
  });
  let sent = 0;
  const looking = setInterval(() => {
    const { active, current } = sending.getUploadProgress();
    if (!active || current <= sent) return;
    sent = current;
    file.onSent(sent / file.bytes.length);
  }, LOOK_MS);
  const reply = new Promise<IncomingMessage>((resolve, reject) => {
    sending.on("response", resolve);
    // It stays: a failure that nobody hears would end the client, also after the reply.
    sending.on("error", reject);
    signal?.addEventListener("abort", () => {
      sending.abort();
      reject(signal.reason);
    });
    sending.end(file.bytes);
  });
  const message = await reply.finally(() => clearInterval(looking));
  const body = BODYLESS.includes(message.statusCode)
    ? null
    : (Readable.toWeb(message as unknown as Readable) as ReadableStream);
  return new Response(body, {
    status: message.statusCode,
    headers: Object.entries(message.headers).map(([name, values]) => [name, String(values)]),
  });
}
