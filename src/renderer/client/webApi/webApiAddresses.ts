// What an agent remembers is kept by the runtime API, though its screens ask the web application.
const AGENT_EDITOR_MEMORY_PATH =
  /^\/api\/agents\/([^/]+)\/(document-bindings|event-bindings|document-binding-requests)$/;

const trimTrailingSlash = (url: string) => url.replace(/\/$/, "");

const isWithin = (path: string, folder: string) => path === folder || path.startsWith(`${folder}/`);

/** Stands for the page's own origin, which may be a file without one. */
const PAGE = "http://page.invalid";

/**
 * Where the service takes a request that a screen makes as if its page came from the web
 * application; null for every other request.
 */
export function classifyDesktopWebApiRequest(
  address: string,
  webBaseUrl: string,
  apiBaseUrl: string,
  pageOrigin: string,
) {
  const isPath = /^\s*\/(?!\/)/.test(address);
  if (!isPath && !URL.canParse(address)) return null;
  const { href, protocol, origin, pathname, search } = new URL(address, PAGE);
  if (protocol !== "http:" && protocol !== "https:") return null;

  const [, agentId, memory] = AGENT_EDITOR_MEMORY_PATH.exec(pathname) ?? [];
  if (memory) return `${trimTrailingSlash(apiBaseUrl)}/v1/agents/${agentId}/${memory}${search}`;

  if (!isWithin(pathname, "/api") || isWithin(pathname, "/api/auth")) return null;
  if (origin === new URL(webBaseUrl).origin) return href;
  if (!isPath && origin !== pageOrigin) return null;
  return trimTrailingSlash(webBaseUrl) + pathname + search;
}

const FILE_PATH =
  /\/api\/(chat\/attachments|documents\/images|documents\/attachments)\/[^/]+\/file$/i;

/** Whether a reply is a file, which must not be read as text on its way through the host. */
export function shouldUseBinaryNetFetchResponse(url: string, headers: Headers) {
  if (/application\/(pdf|octet-stream)/i.test(headers.get("Accept") ?? "")) return true;
  const { pathname, searchParams } = new URL(url);
  const format = searchParams.get("format")?.toLowerCase();
  if (format === "pdf" || format === "binary") return true;
  if (/\/export/i.test(pathname)) return format !== "json" && format !== "csv";
  return FILE_PATH.test(pathname);
}
