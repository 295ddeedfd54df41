import { EventEmitter, once } from "node:events";
import { setTimeout as wait } from "node:timers/promises";
import { type NetFetchRequest, type NetFetchResult, sendingMs } from "@/bridge/netFetch";
import { isAllowedDesktopUrl, systemFetch } from "./systemNetwork";

function resolveNetFetchInit(request: NetFetchRequest): RequestInit {
  const headers = { ...request.headers };
  if (request.contentType) {
    for (const name of Object.keys(headers)) {
      if (name.toLowerCase() === "content-type") delete headers[name];
    }
    headers["Content-Type"] = request.contentType;
  }
  const { method = "GET" } = request;
  return {
    method,
    // What is sent is meant for the service alone.
    redirect: /^(GET|HEAD)$/i.test(method) ? "follow" : "error",
    headers,
    body: request.body,
  };
}

/** Only the code tells why none of a server's several addresses was to be reached. */
const reasonOf = ({ message, code }: NodeJS.ErrnoException) => message || `connect ${code}`;

/** The HTTP client hides in the cause what went wrong. */
function wrapNetFetchFailure(failure: unknown): Error {
  const parts =
    failure instanceof Error
      ? [failure.message, failure.cause instanceof Error ? reasonOf(failure.cause) : failure.cause]
      : [String(failure)];
  const detail = parts
    .map((part) => (typeof part === "string" ? part.trim() : ""))
    .filter(Boolean)
    .join(": ");
  return new Error(`Desktop network request failed${detail && ` (${detail})`}`, { cause: failure });
}

/** More than any answer of the service. All of it stands in memory, at last several times. */
const MOST_BYTES = 200_000_000;

/** Passes a reply on as it arrives, and has its timer wound up. */
export async function* piecesOf({ body }: Response, silence: NodeJS.Timeout) {
  let room = MOST_BYTES;
  for await (const piece of body ?? []) {
    silence.refresh();
    room -= piece.length;
    if (room < 0) throw new Error("the answer is too long");
    yield piece;
  }
}

/**
 * Where the network wants a sign-in of its own, or forbids something, its gateway shows a page in place
 * of what was asked for. That is no answer of the service, whatever the gateway calls it. Pages with
 * other statuses are taken, since they tell what is wrong with the request, as that it is too long.
 */
function isOfNetwork({ ok, status, headers, body }: Response, { responseType }: NetFetchRequest) {
  // A service may call its empty answers pages, too.
  const isEmpty = !body || headers.get("Content-Length") === "0";
  const isPage =
    !isEmpty && /^(text\/html|application\/xhtml)/i.test(headers.get("Content-Type") ?? "");
  const standsForAnswer = ok ? responseType !== "binary" : status === 401;
  return status === 407 || (isPage && standsForAnswer);
}

/** A connection that a lost network has cut brings nothing more, not even an error. */
const SILENCE_LIMIT_MS = 60_000;

/** So much of a file may have been taken by the system before any of it is on the network. */
const TAKEN_AHEAD = 1_000_000;

/** All that is on its way, or still arrives. */
const running = new Set<AbortController>();

/** Ends all requests: a sleep has cut their connections, and nobody would ever hear of it. */
export function giveUpRequests(): void {
  for (const each of running) each.abort(new Error("the computer has slept"));
}

const replies = new EventEmitter().setMaxListeners(0);

/** Waits until anybody gets a reply, so that the network is there, but no longer than the limit. */
export async function untilReply(limitMs: number, signal: AbortSignal): Promise<void> {
  const over = new AbortController();
  const ends = { signal: AbortSignal.any([signal, over.signal]) };
  const either = [once(replies, "reply", ends), wait(limitMs, undefined, ends)];
  await Promise.race(either).finally(() => over.abort());
}

/**
 * Sends a request and has `read` take its reply, whatever the status. It is given up when its timer runs
 * out. Each piece of a file that goes out begins the timer anew; `read` does so with what arrives, or stops
 * it. `onSent` hears how much of the file has gone out, from 0 to 1.
 */
export async function exchange<Result>(
  request: NetFetchRequest,
  signal: AbortSignal | undefined,
  read: (reply: Response, silence: NodeJS.Timeout) => Promise<Result>,
  onSent?: (share: number) => void,
): Promise<Result> {
  if (!isAllowedDesktopUrl(request.url)) {
    throw new Error(`Blocked desktop net fetch: ${request.url}`);
  }
  const own = new AbortController();
  running.add(own);
  const giveUp = () => own.abort(new Error("no answer"));
  const bytes = Buffer.from(request.bodyBase64 ?? "", "base64");
  const unheard = Math.min(bytes.length, TAKEN_AHEAD) || Buffer.byteLength(request.body ?? "");
  const silence = setTimeout(giveUp, (request.limitMs ?? SILENCE_LIMIT_MS) + sendingMs(unheard));
  function tellSent(share: number) {
    silence.refresh();
    onSent?.(share);
  }
  try {
    const init = {
      ...resolveNetFetchInit(request),
      file: bytes.length > 0 ? { bytes, onSent: tellSent } : undefined,
      signal: signal ? AbortSignal.any([signal, own.signal]) : own.signal,
    };
    return await systemFetch(request.url, init, async (reply) => {
      if (isOfNetwork(reply, request)) {
        await reply.body?.cancel();
        throw new Error("the network itself has answered");
      }
      silence.refresh();
      replies.emit("reply");
      return read(reply, silence);
    });
  } catch (failure) {
    signal?.throwIfAborted();
    throw wrapNetFetchFailure(failure);
  } finally {
    clearTimeout(silence);
    running.delete(own);
  }
}

/**
 * Sends a request for the page, which is bound by cross-origin rules, or for the host itself.
 * Every reply of the service is a result, whatever its status.
 */
export function netFetchJson(
  request: NetFetchRequest,
  signal?: AbortSignal,
): Promise<NetFetchResult> {
  return exchange(request, signal, async (response, silence) => {
    const pieces: Uint8Array[] = [];
    for await (const piece of piecesOf(response, silence)) pieces.push(piece);
    const bytes = Buffer.concat(pieces);
    const reply = {
      ok: response.ok,
      status: response.status,
      contentType: response.headers.get("Content-Type"),
      contentDisposition: response.headers.get("Content-Disposition"),
    };
    if (request.responseType === "binary") {
      return { ...reply, bodyText: "", bodyBase64: bytes.toString("base64") };
    }
    return { ...reply, bodyText: new TextDecoder().decode(bytes) };
  });
}
