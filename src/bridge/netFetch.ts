/** An HTTP request that the host sends for the page or for itself. */
export interface NetFetchRequest {
  url: string;
  method?: string;
  headers?: Record<string, string>;
  /** Replaces every content type among the headers. */
  contentType?: string;
  body?: string | null;
  /** Bytes to send; when it is not empty, `body` is ignored. */
  bodyBase64?: string;
  responseType?: "binary" | "text";
  /** How long the service may be silent; a minute when nothing is said. What is sent takes its own time. */
  limitMs?: number;
}

/** How long so many bytes may take to go out: 5 kB a second, as by the connection that a whole train shares. */
export const sendingMs = (bytes: number) => bytes / 5;

export interface NetFetchResult {
  ok: boolean;
  status: number;
  /** Empty for binary replies, which carry `bodyBase64`. */
  bodyText: string;
  bodyBase64?: string;
  contentType: string | null;
  contentDisposition: string | null;
}

/** What becomes of a request that is followed on its way. */
export type NetStreamNews =
  /** How much of `bodyBase64` has gone out to the network, from 0 to 1. */
  | { type: "sent"; share: number }
  | { type: "reply"; status: number; headers: Record<string, string> }
  | { type: "piece"; bytes: Uint8Array<ArrayBuffer> }
  /** The reply is whole, unless there is an error. */
  | { type: "end"; error?: string };
