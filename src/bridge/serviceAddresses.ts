/** A build without these settings is made for the development service. */
const address = (setting: string | undefined, ofDevelopment: string) =>
  setting?.trim().replace(/\/+$/, "") || ofDevelopment;

/** The service's two bases. */
export const zavikConfig = {
  /** Runtime API: callers append paths that begin with `/v1/`. */
  apiBaseUrl: address(import.meta.env.VITE_API_BASE_URL, "http://localhost:12001"),
  /** Web application: callers append paths that begin with `/api/`; its pages are linked to. */
  webBaseUrl: address(import.meta.env.VITE_WEB_BASE_URL, "http://localhost:3000"),
};

export const notificationsStreamUrl = () => `${zavikConfig.apiBaseUrl}/v1/notifications/stream`;

/** The domain on which both live. */
const serviceDomain = import.meta.env.VITE_SERVICE_DOMAIN;

/** Whether a host name is the service's domain or lies below it. */
export const isServiceHost = (hostname: string) =>
  serviceDomain !== undefined &&
  (hostname === serviceDomain || hostname.endsWith(`.${serviceDomain}`));
