/** The domain on which the service's web site and API live. */
const serviceDomain = import.meta.env.VITE_SERVICE_DOMAIN;

/** Whether a host name is the service's domain or lies below it. */
export const isServiceHost = (hostname: string) =>
  serviceDomain !== undefined &&
  (hostname === serviceDomain || hostname.endsWith(`.${serviceDomain}`));
