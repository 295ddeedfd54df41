/** A build without these addresses is made for the development service. */
const address = (setting: string | undefined, ofDevelopment: string) =>
  setting?.trim().replace(/\/+$/, "") || ofDevelopment;

/** The service's web site. */
export const webSite = address(import.meta.env.VITE_WEB_BASE_URL, "http://localhost:3000");

/** The service's API, where the host looks for its version and for updates. */
export const apiBaseUrl = address(import.meta.env.VITE_API_BASE_URL, "http://localhost:12001");

/** The domain on which the service's web site and API live. */
const serviceDomain = import.meta.env.VITE_SERVICE_DOMAIN;

/** Whether a host name is the service's domain or lies below it. */
export const isServiceHost = (hostname: string) =>
  serviceDomain !== undefined &&
  (hostname === serviceDomain || hostname.endsWith(`.${serviceDomain}`));
