import { setTimeout as wait } from "node:timers/promises";
import type { Session } from "electron";
import { isServiceHost } from "@/bridge/serviceAddresses";

/** The host talks to the service and to this computer, and to nobody else. */
export function isAllowedDesktopUrl(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { protocol, username, password, hostname } = new URL(url);
  if (protocol !== "http:" && protocol !== "https:") return false;
  if (username || password) return false;
  const isThisComputer =
    hostname === "127.0.0.1" || hostname === "localhost" || hostname.endsWith(".localhost");
  return isThisComputer || isServiceHost(hostname);
}

/** The system's word for an address that is reached without a proxy. */
const DIRECT = "DIRECT";

/** Chromium's network, once the client is ready. Until then there is only Node's. */
let chromium: Pick<Session, "fetch" | "resolveProxy"> = {
  fetch,
  resolveProxy: async () => DIRECT,
};

/**
 * Takes a session that is the host's alone: in the page's, streams hold most of the few connections
 * that Chromium opens to a server.
 */
export function openSystemNetwork(session: Session): void {
  // Unlike Node, Chromium takes the sign-in along to whomever a request is passed on to.
  session.webRequest.onBeforeSendHeaders(({ url, requestHeaders }, send) => {
    const headers = Object.entries(requestHeaders).filter(
      ([name]) => isAllowedDesktopUrl(url) || name.toLowerCase() !== "authorization",
    );
    send({ requestHeaders: Object.fromEntries(headers) });
  });
  chromium = session;
}

/** A system that looks for its proxy in vain may take minutes. */
const PROXY_LIMIT_MS = 3000;

/** Runs out while the system has no answer, for all who wait for one, and begins anew after it. */
let patience: Promise<string> | undefined;

/** How the system reaches an address: at once, since it remembers what it has found. */
function wayTo(url: string): Promise<string> {
  patience ??= wait(PROXY_LIMIT_MS, DIRECT, { ref: false });
  const answer = chromium.resolveProxy(url).then((way) => {
    patience = undefined;
    return way || DIRECT;
  });
  return Promise.race([answer, patience]).catch(() => DIRECT);
}

/** Node's words for a certificate whose issuer it does not know. Nothing has been sent then. */
const UNKNOWN_ISSUER = [
  "DEPTH_ZERO_SELF_SIGNED_CERT",
  "SELF_SIGNED_CERT_IN_CHAIN",
  "UNABLE_TO_GET_ISSUER_CERT",
  "UNABLE_TO_GET_ISSUER_CERT_LOCALLY",
  "UNABLE_TO_VERIFY_LEAF_SIGNATURE",
];

/** Servers whose certificate only the system knows. */
const knownToSystem = new Set<string>();

/**
 * Sends whatever the host asks of the network. Node's `fetch` knows neither the system's proxy nor
 * the certificates that a company or a virus scanner has added to the system; where one of them is
 * needed, Chromium sends the request, as it does for the page.
 */
export async function systemFetch(url: string, init: RequestInit): Promise<Response> {
  const { origin } = new URL(url);
  const byChromium = () => chromium.fetch(url, { ...init, credentials: "omit" });
  if (knownToSystem.has(origin) || (await wayTo(url)) !== DIRECT) return byChromium();
  return fetch(url, init).catch(async (failure) => {
    if (!UNKNOWN_ISSUER.includes(failure.cause?.code)) throw failure;
    const reply = await byChromium();
    knownToSystem.add(origin);
    return reply;
  });
}
