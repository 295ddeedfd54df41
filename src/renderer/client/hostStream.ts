import type { NetFetchRequest } from "@/bridge/netFetch";
import { noticeReply } from "./connection";
import { DesktopHttpError, FILE_LIMIT_MS, isBodyless } from "./http";

/** Follows a file that is sent, and may end that. */
export interface Sending {
  signal?: AbortSignal;
  /** Hears how much has gone out to the network, from 0 to 1; from 0 again when it is sent once more. */
  onSent?(share: number): void;
}

/** Like `fetch`, for a reply that is read while it arrives, and for what takes long to send. */
export async function streamFromHost(
  request: NetFetchRequest,
  signal?: AbortSignal,
  onSent?: Sending["onSent"],
) {
  const netStream = window.api?.netStream;
  if (!netStream) throw new Error("Desktop netStream 不可用，请重启 Zavik Desktop");
  signal?.throwIfAborted();
  const id = crypto.randomUUID();
  const over = new AbortController();
  return new Promise<Response>((resolve, reject) => {
    const body = new ReadableStream<Uint8Array>({
      start(pieces) {
        function fail(reason: unknown) {
          over.abort();
          pieces.error(reason);
          reject(reason);
        }
        const unsubscribe = netStream.onNews(({ id: of, news }) => {
          if (of !== id) return;
          if (news.type === "sent") {
            onSent?.(news.share);
          } else if (news.type === "piece") {
            pieces.enqueue(news.bytes);
          } else if (news.type === "reply") {
            const { status, headers } = news;
            noticeReply(request.url, status);
            resolve(new Response(isBodyless(status) ? null : body, { status, headers }));
          } else if (news.error) {
            noticeReply(request.url);
            fail(new TypeError(news.error));
          } else {
            over.abort();
            pieces.close();
          }
        });
        over.signal.addEventListener("abort", unsubscribe);
        const leave = () => {
          netStream.close(id);
          fail(signal?.reason);
        };
        signal?.addEventListener("abort", leave, { signal: over.signal });
      },
      cancel() {
        over.abort();
        netStream.close(id);
      },
    });
    netStream.open({ id, request });
  });
}

/** Fetches a file, which may be given up while it arrives. */
export async function fetchFile(
  url: string,
  headers?: NetFetchRequest["headers"],
  signal?: AbortSignal,
) {
  const request = { url, headers, responseType: "binary", limitMs: FILE_LIMIT_MS } as const;
  const reply = await streamFromHost(request, signal);
  const bytes = new Uint8Array(await reply.arrayBuffer());
  if (!reply.ok) throw new DesktopHttpError(reply.status, new TextDecoder().decode(bytes));
  return { bytes, contentType: reply.headers.get("Content-Type") };
}
