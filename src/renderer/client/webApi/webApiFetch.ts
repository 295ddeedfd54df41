import type { NetFetchRequest, NetFetchResult } from "@/bridge/netFetch";
import {
  base64ToBytes,
  bearerHeaders,
  bytesToBase64,
  FILE_LIMIT_MS,
  hostFetch,
  isBodyless,
  serializeFormDataForIpc,
} from "../http";
import { memberSignal } from "../session/memberScope";
import { ensureFreshAccessToken, renewAfterUnauthorized } from "../session/renewal";
import { getTokens } from "../session/tokens";
import { classifyDesktopWebApiRequest, shouldUseBinaryNetFetchResponse } from "./webApiAddresses";

type FetchTarget = Parameters<typeof fetch>[0];

/** Joins what a request says of itself and what its caller says of it; the caller wins. */
async function resolveInterceptedInit(target: FetchTarget, init: RequestInit = {}) {
  const request = target instanceof Request ? target : undefined;
  const headers = new Headers(request?.headers);
  for (const [name, value] of new Headers(init.headers)) headers.set(name, value);
  const method = (init.method ?? request?.method ?? "GET").toUpperCase();
  const body = init.body === undefined && request?.body ? await request.arrayBuffer() : init.body;
  return { method, headers, body };
}

async function bodyForNetFetch(body: BodyInit | null | undefined) {
  if (body === undefined || body === null) return {};
  if (typeof body === "string") return { body };
  if (body instanceof FormData) return serializeFormDataForIpc(body);
  const encoded = new Response(body);
  return {
    bodyBase64: bytesToBase64(new Uint8Array(await encoded.arrayBuffer())),
    contentType: encoded.headers.get("Content-Type") ?? undefined,
  };
}

function netFetchResultToResponse(result: NetFetchResult) {
  const { status, bodyBase64, bodyText, contentType, contentDisposition } = result;
  const headers = new Headers();
  if (contentType) headers.set("Content-Type", contentType);
  else if (bodyBase64) headers.set("Content-Type", "application/octet-stream");
  if (contentDisposition) headers.set("Content-Disposition", contentDisposition);
  const body = bodyBase64 ? base64ToBytes(bodyBase64) : bodyText;
  return new Response(isBodyless(status) ? null : body, { status, headers });
}

async function fetchWebApiViaMain(url: string, target: FetchTarget, init?: RequestInit) {
  const member = memberSignal();
  const { method, headers, body } = await resolveInterceptedInit(target, init);
  const isFile = shouldUseBinaryNetFetchResponse(url, headers);
  const request: NetFetchRequest = {
    ...(await bodyForNetFetch(body)),
    url,
    method,
    responseType: isFile ? "binary" : "text",
    limitMs: isFile ? FILE_LIMIT_MS : undefined,
  };

  async function send(accessToken: string | null) {
    const { organizationId } = await getTokens();
    const own = new Headers(accessToken ? bearerHeaders({ accessToken, organizationId }) : {});
    for (const [name, value] of headers) own.set(name, value);
    return hostFetch({ ...request, headers: Object.fromEntries(own) });
  }

  const accessToken = await ensureFreshAccessToken();
  // Whoever works here now has not made the request.
  member.throwIfAborted();
  const result = await send(accessToken);
  const renewed =
    result.status === 401 &&
    !member.aborted &&
    (await renewAfterUnauthorized(accessToken).catch(() => null));
  return netFetchResultToResponse(renewed ? await send(renewed) : result);
}

/**
 * Lets the page fetch the "/api/" paths of the web application as if that had served it: such requests
 * go there through the host, as the signed-in user. All others go out as they are, without a sign-in.
 */
export function installDesktopWebApiFetchInterceptor(webBaseUrl: string, apiBaseUrl: string) {
  const fetchDirectly = window.fetch.bind(window);
  window.fetch = (target, init) => {
    const address = target instanceof Request ? target.url : String(target);
    const url = classifyDesktopWebApiRequest(address, webBaseUrl, apiBaseUrl, location.origin);
    return url ? fetchWebApiViaMain(url, target, init) : fetchDirectly(target, init);
  };
}
