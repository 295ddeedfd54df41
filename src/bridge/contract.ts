import type { NetFetchRequest, NetFetchResult } from "./netFetch";
import { type ApiOf, event, message, request } from "./operation";

/** Everything the page may ask of the host, and everything the host tells the page. */
export const operations = {
  setWindowAppearance: message<"light" | "dark">("window:appearance"),
  quit: request<() => void>("app:quit"),
  netFetch: request<(request: NetFetchRequest) => NetFetchResult>("net:fetch"),
  onSessionExpired: event("session:expired"),
  secureStore: {
    get: request<(key: string) => string | null>("secure-store:get"),
    set: request<(key: string, value: string) => void>("secure-store:set"),
    delete: request<(key: string) => void>("secure-store:delete"),
    clearAuth: request<() => void>("secure-store:clear-auth"),
  },
};

export type DesktopApi = ApiOf<typeof operations>;
