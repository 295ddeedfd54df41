import { zavikConfig } from "@/bridge/serviceAddresses";
import { fetchFile, type Sending, streamFromHost } from "./hostStream";
import {
  bearerHeaders,
  buildAuthHeaders,
  DesktopHttpError,
  FILE_LIMIT_MS,
  mainFetchJson,
  readJsonReply,
  type ServiceCredentials,
  serializeFormDataForIpc,
} from "./http";
import { carryOut } from "./orders";
import { callService } from "./session/calls";
import { withUnauthorizedRetry } from "./session/renewal";

export interface JsonRequest {
  method?: string;
  body?: string;
  headers?: Record<string, string>;
}

const fetchJson = <Reply>(url: string, by: ServiceCredentials, request?: JsonRequest) =>
  mainFetchJson<Reply>(url, {
    ...request,
    headers: { ...buildAuthHeaders(by), ...request?.headers },
  });

/** Calls the runtime API with a sign-in at hand: what changes the session, or outlasts a member. */
export const fetchApiJson = <Reply>(
  path: string,
  credentials: ServiceCredentials,
  request?: JsonRequest,
) =>
  withUnauthorizedRetry(credentials, (by) =>
    fetchJson<Reply>(zavikConfig.apiBaseUrl + path, by, request),
  );

/** Members of the body without a value are left out. */
type Send = <Reply = unknown>(
  path: string,
  body?: object,
  headers?: JsonRequest["headers"],
) => Promise<Reply>;

/** To replace or to delete something twice is to do it once. */
const sendSurely =
  (send: Send): Send =>
  <Reply>(...request: Parameters<Send>) => {
    const order = () => send<Reply>(...request);
    return carryOut(order, order);
  };

async function sendForm<Reply>(
  url: string,
  form: FormData,
  by: ServiceCredentials,
  { signal, onSent }: Sending,
) {
  console.info("[desktop-fetch]", "POST", url);
  const request = {
    ...(await serializeFormDataForIpc(form)),
    url,
    method: "POST",
    limitMs: FILE_LIMIT_MS,
    headers: bearerHeaders(by),
  };
  const reply = await streamFromHost(request, signal, onSent);
  return readJsonReply<Reply>(reply.status, await reply.text());
}

function callsTo(baseUrl: string) {
  const send =
    (method: string): Send =>
    (path, body, headers) => {
      const request = { method, body: body && JSON.stringify(body), headers };
      return callService((by) => fetchJson(baseUrl + path, by, request));
    };

  /** A record that is gone already needs no more, whoever has deleted it. */
  const remove: Send = <Reply>(...request: Parameters<Send>) =>
    send("DELETE")<Reply>(...request).catch((error) => {
      const [, body] = request;
      const isGone = error instanceof DesktopHttpError && error.status === 404;
      if (body || !isGone) throw error;
      return undefined as Reply;
    });

  return {
    get: <Reply = unknown>(path: string) =>
      callService((by) => fetchJson<Reply>(baseUrl + path, by)),
    post: send("POST"),
    patch: send("PATCH"),
    put: sendSurely(send("PUT")),
    delete: sendSurely(remove),
    postForm: <Reply = unknown>(path: string, form: FormData, sending: Sending = {}) =>
      callService((by) => sendForm<Reply>(baseUrl + path, form, by, sending)),
  };
}

/** The runtime API, whose paths begin with `/v1/`, as whoever is signed in. */
export const api = callsTo(zavikConfig.apiBaseUrl);

/** The web application, whose paths begin with `/api/`, as whoever is signed in. */
export const web = callsTo(zavikConfig.webBaseUrl);

/** Fetches a file that either of them keeps, by its whole address; with `range`, only some bytes. */
export const fetchWebAuthBinary = (url: string, range?: string, signal?: AbortSignal) =>
  callService((by) =>
    fetchFile(url, { ...bearerHeaders(by), ...(range && { Range: range }) }, signal),
  );
