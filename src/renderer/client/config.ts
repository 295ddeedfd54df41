/** The service's two bases, fixed when the interface is built. */
interface ZavikConfig {
  /** Runtime API: callers append paths that begin with `/v1/`. */
  apiBaseUrl: string;
  /** Web application: callers append paths that begin with `/api/`; its pages are linked to. */
  webBaseUrl: string;
}

function trimTrailingSlash(url: string) {
  return url.endsWith("/") ? url.slice(0, -1) : url;
}

function loadDesktopConfig(settings: {
  VITE_API_BASE_URL?: string;
  VITE_WEB_BASE_URL?: string;
}): ZavikConfig {
  return {
    apiBaseUrl: trimTrailingSlash(settings.VITE_API_BASE_URL || "http://localhost:12001"),
    webBaseUrl: trimTrailingSlash(settings.VITE_WEB_BASE_URL || "http://localhost:3000"),
  };
}

export const zavikConfig = loadDesktopConfig(import.meta.env);
