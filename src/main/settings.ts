/** A build without these addresses is made for the development service. */
const address = (setting: string | undefined, ofDevelopment: string) =>
  setting?.trim().replace(/\/+$/, "") || ofDevelopment;

/** The service's web site. */
export const webSite = address(import.meta.env.VITE_WEB_BASE_URL, "http://localhost:3000");

/** The service's API, where the host looks for its version and for updates. */
export const apiBaseUrl = address(import.meta.env.VITE_API_BASE_URL, "http://localhost:12001");
