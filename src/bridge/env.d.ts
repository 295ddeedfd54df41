/// <reference types="vite/client" />

/** The addresses that a build is made for. Without them it is made for the development service. */
interface ImportMetaEnv {
  readonly VITE_API_BASE_URL?: string;
  readonly VITE_WEB_BASE_URL?: string;
  /** The domain, with its subdomains, that the host sends requests to. */
  readonly VITE_SERVICE_DOMAIN?: string;
}
