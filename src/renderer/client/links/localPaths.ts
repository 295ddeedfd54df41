const WEB_APP_PATH_PREFIXES = [
  "/events",
  "/api",
  "/docs",
  "/auth",
  "/admin",
  "/settings",
  "/projects",
  "/agents",
  "/agent",
  "/chat",
  "/login",
  "/builtin-agent-icons",
  "/org",
  "/organizations",
  "/memory",
  "/skills",
  "/mcp",
];

const ABSOLUTE_FS_PREFIX =
  /^\/(Users|home|private|Volumes|tmp|var|opt|etc|Applications|Library|System|mnt|media)\//i;
const WINDOWS_ABS = /^[a-z]:[\\/]/i;
const WINDOWS_UNC = /^\\\\[^\\]/;
const FILE_URL = /^file:/i;
const SCHEME = /^[a-z][a-z0-9+.-]*:/i;
const FILE_EXTENSION = /\.[a-z0-9]{1,12}$/i;

export function isLikelyWebAppPath(path: string) {
  return (
    path.startsWith("/builtin-") ||
    WEB_APP_PATH_PREFIXES.some((prefix) => path === prefix || path.startsWith(`${prefix}/`))
  );
}

export function isAbsoluteLocalFilesystemHref(href: string) {
  if (FILE_URL.test(href) || WINDOWS_ABS.test(href) || WINDOWS_UNC.test(href)) return true;
  // "//example.com/a.html" is a page of that site.
  if (!/^\/(?!\/)/.test(href) || isLikelyWebAppPath(href)) return false;
  const segments = href.split("/").filter(Boolean);
  return ABSOLUTE_FS_PREFIX.test(href) || (segments.length >= 2 && FILE_EXTENSION.test(href));
}

function isRelativeLocalFileHref(href: string) {
  if (!href || /^[#?/]/.test(href) || SCHEME.test(href)) return false;
  return /^\.\.?\//.test(href) || (FILE_EXTENSION.test(href) && !/[?#]/.test(href));
}

export function decodeOrKeep(text: string) {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

function fileUrlToFilesystemPath(href: string) {
  try {
    const path = decodeURIComponent(new URL(href).pathname);
    return (/^\/[a-z]:\//i.test(path) ? path.slice(1) : path) || null;
  } catch {
    return null;
  }
}

/** Joins a relative address to the folder; null when it would lead out of it. */
function resolveUnderWorkspaceRoot(workspaceRoot: string, href: string) {
  const root = workspaceRoot.trim().replace(/[\\/]+$/, "");
  if (!root) return null;
  const segments: string[] = [];
  for (const segment of href.split(/[\\/]/)) {
    if (segment === "" || segment === ".") continue;
    if (segment !== "..") segments.push(segment);
    else if (segments.pop() === undefined) return null;
  }
  const separator = root.includes("\\") ? "\\" : "/";
  return root + separator + segments.join(separator);
}

/** The file on this computer that a link names; null when it names none. */
export function resolveLocalFilesystemPath(address: string, workspaceRoot: string | null) {
  const href = address.trim();
  if (FILE_URL.test(href)) return fileUrlToFilesystemPath(href);
  if (isAbsoluteLocalFilesystemHref(href)) return decodeOrKeep(href);
  if (!workspaceRoot || !isRelativeLocalFileHref(href)) return null;
  return resolveUnderWorkspaceRoot(workspaceRoot, decodeOrKeep(href));
}
