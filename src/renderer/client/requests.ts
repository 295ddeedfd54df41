import { trimTrailingSlash } from "./config";
import {
  bearerHeaders,
  buildAuthHeaders,
  mainFetchBinary,
  mainFetchJson,
  type ServiceCredentials,
  serializeFormDataForIpc,
} from "./http";
import { withUnauthorizedRetry } from "./session/renewal";

export interface JsonRequestOptions extends ServiceCredentials {
  init?: { method?: string; body?: string; headers?: Record<string, string> };
}

function fetchJson<Reply>(baseUrl: string, path: string, options: JsonRequestOptions) {
  const { accessToken, organizationId, init } = options;
  return withUnauthorizedRetry(
    (token) =>
      mainFetchJson<Reply>(trimTrailingSlash(baseUrl) + path, {
        ...init,
        headers: {
          ...buildAuthHeaders({ accessToken: token, organizationId }),
          ...init?.headers,
        },
      }),
    accessToken,
  );
}

export async function fetchWebAuthForm<Reply>(
  webBaseUrl: string,
  path: string,
  options: ServiceCredentials & { formData: FormData },
) {
  const { accessToken, organizationId, formData } = options;
  const form = await serializeFormDataForIpc(formData);
  return withUnauthorizedRetry(
    (token) =>
      mainFetchJson<Reply>(trimTrailingSlash(webBaseUrl) + path, {
        ...form,
        method: "POST",
        headers: bearerHeaders({ accessToken: token, organizationId }),
      }),
    accessToken,
  );
}

/** The runtime API and the web application are called alike; a 401 may renew the token once. */
export const fetchApiJson = fetchJson;
export const fetchWebAuthJson = fetchJson;

/** Sends a change to either base. Members of the body without a value are left out. */
export function sendJson<Reply = unknown>(
  method: "POST" | "PUT" | "PATCH" | "DELETE",
  baseUrl: string,
  path: string,
  { accessToken, organizationId }: ServiceCredentials,
  body?: object,
) {
  const init = { method, body: body && JSON.stringify(body) };
  return fetchJson<Reply>(baseUrl, path, { accessToken, organizationId, init });
}

export function fetchWebAuthBinary(url: string, credentials: ServiceCredentials) {
  return withUnauthorizedRetry(
    (accessToken) =>
      mainFetchBinary(url, { headers: bearerHeaders({ ...credentials, accessToken }) }),
    credentials.accessToken,
  );
}
