/** The service's web site; a build without one works with a development server. */
export const webSite = import.meta.env.VITE_WEB_BASE_URL?.trim() || "http://localhost:3000";

/** The service's API, where the host looks for its version and for updates. */
export const apiBaseUrl = import.meta.env.VITE_API_BASE_URL;

/** The domain on which the service's web site and API live. */
export const serviceDomain = import.meta.env.VITE_SERVICE_DOMAIN;

export const appId = import.meta.env.VITE_APP_ID || "app.zavik.feed";
