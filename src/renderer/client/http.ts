import type { NetFetchRequest } from "@/bridge/netFetch";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { noticeReply } from "./connection";

/** A reply of the service that is not 2xx. Decisions go by `status`, texts by `formatApiError`. */
export class DesktopHttpError extends Error {
  override readonly name = "DesktopHttpError";
  readonly status: number;
  readonly bodyText: string;

  constructor(status: number, bodyText: string) {
    super(`HTTP ${status}: ${bodyText.slice(0, 200)}`);
    this.status = status;
    this.bodyText = bodyText;
  }
}

export interface ServiceCredentials {
  accessToken: string;
  organizationId?: string | null;
}

export function buildAuthHeaders(credentials: ServiceCredentials): Record<string, string> {
  return { ...bearerHeaders(credentials), "Content-Type": "application/json" };
}

/** For requests whose content type is not JSON. */
export function bearerHeaders({ accessToken, organizationId }: ServiceCredentials) {
  const headers: Record<string, string> = { Authorization: `Bearer ${accessToken}` };
  if (organizationId) headers["x-organization-id"] = organizationId;
  return headers;
}

export async function hostFetch(request: NetFetchRequest) {
  const netFetch = window.api?.netFetch;
  if (!netFetch) throw new Error("Desktop netFetch 不可用，请重启 Zavik Desktop");
  try {
    const reply = await netFetch(request);
    noticeReply(request.url, reply.status);
    return reply;
  } catch (error) {
    noticeReply(request.url);
    throw error;
  }
}

/** With one of these, even an empty text is too much of a body. */
export const isBodyless = (status: number) => [204, 205, 304].includes(status);

/** One request through the host; answers the parsed reply, or undefined for an empty one. */
export async function mainFetchJson<Reply>(
  url: string,
  init: Omit<NetFetchRequest, "url" | "responseType"> = {},
): Promise<Reply> {
  console.info("[desktop-fetch]", init.method ?? "GET", url);
  const { status, bodyText } = await hostFetch({ ...init, url, body: init.body ?? null });
  return readJsonReply(status, bodyText);
}

export function readJsonReply<Reply>(status: number, text: string) {
  if (status < 200 || status > 299) throw new DesktopHttpError(status, text);
  return (text === "" ? undefined : JSON.parse(text)) as Reply;
}

/** What a file may take that goes up, or that is made before it comes down. */
export const FILE_LIMIT_MS = 5 * 60_000;

export function bytesToBase64(bytes: Uint8Array) {
  let binary = "";
  // In pieces, since a call takes only so many arguments.
  for (let start = 0; start < bytes.length; start += 0x8000) {
    binary += String.fromCharCode(...bytes.subarray(start, start + 0x8000));
  }
  return btoa(binary);
}

export function base64ToBytes(base64: string) {
  const binary = atob(base64);
  const bytes = new Uint8Array(binary.length);
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index);
  return bytes;
}

/** Encodes a form as a browser would send it, since a form itself cannot cross the bridge. */
export async function serializeFormDataForIpc(formData: FormData) {
  const encoded = new Request("https://upload.invalid/", { method: "POST", body: formData });
  const contentType = encoded.headers.get("Content-Type");
  if (!contentType) throw new Error("无法序列化 multipart FormData：缺少 Content-Type");
  // A file may have been moved or deleted while it waited, or be a folder.
  const bytes = await encoded.arrayBuffer().catch((cause) => {
    throw new Error(getDesktopShellMessages(readStoredLocale()).fileUnreadable, { cause });
  });
  return { bodyBase64: bytesToBase64(new Uint8Array(bytes)), contentType };
}
