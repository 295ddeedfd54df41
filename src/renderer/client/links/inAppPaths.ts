import { decodeOrKeep } from "./localPaths";

/** What the address of a plugin's page is made from. */
interface PluginAddress {
  kind: string;
  slug: string;
  templateId?: string | null;
  connectionId?: string | null;
  presetKey?: string | null;
}

const SCREEN = /^\/(?:(?:feed|docs|plugins|agent)(?:\/.*)?|settings)$/;
const EVENT = /^\/events\/([^/]+)\/?$/;
const AGENTS = /^\/(?:admin|org)\/workers(?:\/([^/]+).*)?$/;

/** The slug in a route or an address, which may have been escaped on its way. */
export function normalizeEventRouteSlug(slug: string) {
  return decodeOrKeep(slug.trim()).replace(/^\/+/, "");
}

export function buildFeedEventPath(slug: string) {
  // Readable in the address, and yet one segment of it.
  return `/feed/${normalizeEventRouteSlug(slug).replace(/[%/?#]/g, encodeURIComponent)}`;
}

/** The agent page with the session in its focused pane. */
export const buildChatPath = (sessionId: string | null) =>
  sessionId ? `/agent/${encodeURIComponent(sessionId)}` : "/agent";

export const buildDocumentPath = (slug: string) => `/docs/${encodeURIComponent(slug)}`;

export function buildPluginDetailPath(item: PluginAddress) {
  function path(section: string, id: string) {
    return `/plugins/${section}/${encodeURIComponent(id.trim())}`;
  }
  if (item.kind === "expert") return path("experts", item.templateId?.trim() || item.slug);
  if (item.kind === "skill") return path("skills", item.slug);
  if (item.kind !== "connection") return path("local", item.slug);
  return path("connections", item.connectionId?.trim() || item.presetKey?.trim() || item.slug);
}

/**
 * The client's own path for a path of the web application; null for one that has no screen here.
 */
export function resolveDesktopInAppPath(href: string) {
  const target = href.trim();
  if (target.startsWith("#")) return target.replace(/^#\/?/, "/");
  const base = "http://in-app";
  if (!target.startsWith("/") || !URL.canParse(target, base)) return null;
  const { origin, pathname, search, hash, searchParams } = new URL(target, base);
  // "//example.com/feed" is a page of another site.
  if (origin !== base) return null;

  const slug = EVENT.exec(pathname)?.[1];
  if (slug) return buildFeedEventPath(slug) + search + hash;

  const agents = AGENTS.exec(pathname);
  if (agents) {
    const id = decodeOrKeep(agents[1] ?? "new");
    return id === "new" ? "/plugins" : `/plugins/experts/${encodeURIComponent(id)}`;
  }

  const sessionId = pathname === "/agent" && searchParams.get("sessionId")?.trim();
  if (sessionId) return buildChatPath(sessionId);
  return SCREEN.test(pathname) ? pathname + search + hash : null;
}
