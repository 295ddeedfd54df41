import { setTimeout as wait } from "node:timers/promises";
import { netFetchJson } from "../network/netFetch";
import { type JsonObject, parseJsonObject } from "./json";
import { failureText, withoutSecrets } from "./secrets";
import { dropAccessToken, heldSignIn, type ServiceScope, usableSignIn } from "./signIn";

/** The pause after a call that got no answer. */
export const RETRY_MS = 1000;

/** A post that never gets through, as one too long for some proxy, must not hold up the next. */
const POST_LIMIT_MS = 120_000;

/** A single try takes no longer, though the clock may have gone on through hours of sleep. */
const LONGEST_TRY_MS = 60_000;

interface ServiceCall {
  /** What a failure is called, as in "host register". */
  name: string;
  method?: "GET" | "POST" | "PATCH" | "DELETE";
  path: string;
  headers?: Record<string, string>;
  body?: unknown;
  limitMs?: number;
  signal?: AbortSignal;
}

/** Nobody has answered a call. */
export class UnansweredError extends Error {}

/** The service has refused a call. */
export class ServiceError extends Error {
  constructor(
    name: string,
    readonly status: number,
    reply: string,
  ) {
    const reason = reply || (status === 404 ? "not found" : "");
    super(`${name} failed (${status}): ${withoutSecrets(reason)}`);
  }
}

/**
 * Calls the service for an organisation, with the access token that the host holds at this moment.
 * Answers the text of the reply.
 */
export async function callService(
  { organizationId, apiBaseUrl }: ServiceScope,
  { name, method = "POST", path, headers, body, limitMs, signal }: ServiceCall,
): Promise<string> {
  const accessToken = heldSignIn()?.accessToken;
  if (!accessToken) throw new Error("local executor auth is not configured");
  const reply = await netFetchJson(
    {
      url: apiBaseUrl + path,
      method,
      headers: {
        ...headers,
        Authorization: `Bearer ${accessToken}`,
        "x-organization-id": organizationId,
      },
      contentType: "application/json",
      body: body === undefined ? null : JSON.stringify(body),
      limitMs,
    },
    signal,
  ).catch((failure: unknown) => {
    throw new UnansweredError(failureText(failure));
  });
  if (reply.ok) return reply.bodyText;
  if (reply.status === 401) dropAccessToken(accessToken);
  throw new ServiceError(name, reply.status, reply.bodyText);
}

/** So answers a gateway in the place of a service that is just starting anew, or has too much to do. */
const GATEWAY_STATUSES = [429, 502, 503, 504];

const isUnserved = (error: unknown) =>
  !(error instanceof ServiceError) || GATEWAY_STATUSES.includes(error.status);

const isSignInRefused = (error: unknown) => error instanceof ServiceError && error.status === 401;

/** A service that refuses to tell may well take a post, and what stands there twice is better than lost. */
function postIfRefused(error: unknown): false {
  if (isUnserved(error) || isSignInRefused(error)) throw error;
  return false;
}

let isServiceThere = true;

/** Ends whenever the service cannot be heard, and begins anew. */
let hearing = new AbortController();

export const hearingSignal = (): AbortSignal => hearing.signal;

/** Tells whether the computer's question for work, which is asked all the time, has got an answer. */
export function noticeService(isThere: boolean): void {
  isServiceThere = isThere;
  if (isThere) return;
  hearing.abort();
  hearing = new AbortController();
}

interface ServicePost extends Omit<ServiceCall, "method"> {
  signal: AbortSignal;
  /** Tells, where it would do harm to post it twice, whether the service has what it has not answered. */
  isTaken?: () => Promise<boolean>;
}

/**
 * Posts what the service waits for. While no answer of its own comes it is posted again, for as long
 * as that makes sense, and when the sign-in is refused, as soon as the page has renewed it. After a
 * sign-out, which aborts the signal, it is dropped.
 */
export async function postToService(
  scope: ServiceScope,
  { isTaken, ...call }: ServicePost,
): Promise<void> {
  const { signal } = call;
  let spentMs = 0;
  let isUncertain = false;
  for (;;) {
    await usableSignIn(signal);
    const begun = performance.now();
    try {
      // While nobody can tell, it is not posted: it might stand there twice.
      if (isUncertain && (await isTaken?.().catch(postIfRefused))) return;
      await callService(scope, call);
      return;
    } catch (error) {
      isUncertain ||= isUnserved(error);
      // As long as nothing else gets through, it holds nothing up.
      if (isServiceThere) spentMs += Math.min(performance.now() - begun, LONGEST_TRY_MS) + RETRY_MS;
      if (isUnserved(error) && spentMs < POST_LIMIT_MS) {
        await wait(RETRY_MS, undefined, { signal });
      } else if (!isSignInRefused(error)) {
        throw error;
      }
    }
  }
}

/** The parser's own message would quote the reply, which may hold a credential. */
export function parseReply(text: string): JsonObject {
  const reply = parseJsonObject(text);
  if (!reply) throw new Error("The service's reply is no JSON object");
  return reply;
}

/** Tells how a call of the service has ended. */
export const postResult = (
  scope: ServiceScope,
  { requestId, ok, text }: { requestId: string; ok: boolean; text: string },
  signal: AbortSignal,
): Promise<void> =>
  postToService(scope, {
    name: "result",
    path: "/v1/desktop/executor/result",
    body: { requestId, ok, text },
    signal,
  });
