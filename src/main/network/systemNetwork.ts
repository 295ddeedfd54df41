import {
  getDefaultAutoSelectFamilyAttemptTimeout,
  setDefaultAutoSelectFamilyAttemptTimeout,
} from "node:net";
import { setTimeout as wait } from "node:timers/promises";
import type { Net, Session } from "electron";
import { isServiceHost } from "@/bridge/serviceAddresses";
import { inPieces, type SentFile, sendByChromium } from "./sentFile";

/** For the page, and with its sign-in, the host talks to the service and to this computer alone. */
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

interface Order extends RequestInit {
  /** Goes out as the body. */
  file?: SentFile;
}

interface Network extends Pick<Session, "resolveProxy"> {
  send(url: string, order: Order): Promise<Response>;
}

const idle = (network: Network) => ({ network, running: 0 });

/** Chromium's network, once the client is ready. Until then there is only Node's. */
let chromium = [idle({ send: sendByNode, resolveProxy: async () => DIRECT })];

/** Escapes all other letters as in an address, so that one still leads to the same place. */
const inAscii = (text: string) => text.replace(/\P{ASCII}+/gu, encodeURIComponent);

/**
 * Takes sessions that are the host's alone. Requests are spread among them, since Chromium opens only
 * six connections to a server for each, of which answers hold some for long.
 */
export function openSystemNetwork(sessions: Session[], net: Pick<Net, "request">): void {
  for (const { webRequest } of sessions) {
    // Unlike Node, Chromium takes the sign-in along to whomever a request is passed on to.
    webRequest.onBeforeSendHeaders(({ url, requestHeaders }, send) => {
      const headers = Object.entries(requestHeaders).filter(
        ([name]) => isAllowedDesktopUrl(url) || name.toLowerCase() !== "authorization",
      );
      send({ requestHeaders: Object.fromEntries(headers) });
    });
    // Gateways also write Chinese there, upon which Electron's `fetch` shows an error of its own and
    // never answers.
    webRequest.onHeadersReceived(({ responseHeaders = {}, statusLine }, pass) => {
      const headers = Object.entries(responseHeaders).map(([name, values]) => [
        name,
        values.map(inAscii),
      ]);
      pass({ responseHeaders: Object.fromEntries(headers), statusLine: inAscii(statusLine) });
    });
  }
  chromium = sessions.map((session) =>
    idle({
      resolveProxy: (url) => session.resolveProxy(url),
      send: (url, { file, ...init }) =>
        file
          ? sendByChromium({ ...init, url, session, net, file })
          : session.fetch(url, { ...init, credentials: "omit" }),
    }),
  );
}

/** A system that looks for its proxy in vain may take minutes. */
const PROXY_LIMIT_MS = 3000;

/** All requests share one wait for the system. Once it is over they go directly, until an answer comes. */
let patience: Promise<string> | undefined;

/** How the system reaches an address. It tells at once what it has found before. */
function wayTo(url: string, network: Network): Promise<string> {
  patience ??= wait(PROXY_LIMIT_MS, DIRECT, { ref: false });
  const answer = network.resolveProxy(url).then((way) => {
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

/** What a connection may take from a plane, or to another continent. */
const FAR_MS = 5000;

/**
 * Node gives each of a server's addresses but the last a quarter of a second, too little from far away. The
 * last is often one of IPv6, which many networks lack. Nothing has been sent by then, so it may try again.
 */
async function sendByNode(url: string, { file, ...order }: Order): Promise<Response> {
  const init = file ? { ...order, body: inPieces(file, order.signal) } : order;
  const isPatient = getDefaultAutoSelectFamilyAttemptTimeout() >= FAR_MS;
  return fetch(url, init).catch((failure) => {
    const tries: { code?: string }[] = failure.cause?.errors ?? [];
    if (isPatient || !tries.some(({ code }) => code === "ETIMEDOUT")) throw failure;
    setDefaultAutoSelectFamilyAttemptTimeout(FAR_MS);
    return fetch(url, init);
  });
}

async function send(url: string, order: Order, network: Network): Promise<Response> {
  const { origin } = new URL(url);
  const byChromium = () => network.send(url, order);
  if (knownToSystem.has(origin) || (await wayTo(url, network)) !== DIRECT) return byChromium();
  return sendByNode(url, order).catch(async (failure) => {
    if (!UNKNOWN_ISSUER.includes(failure.cause?.code)) throw failure;
    const reply = await byChromium();
    knownToSystem.add(origin);
    return reply;
  });
}

/**
 * Sends whatever the host asks of the network, and has `read` take the reply. Node's `fetch` knows
 * neither the system's proxy nor the certificates that a company or a virus scanner has added to the
 * system; where one of them is needed, Chromium sends the request, as it does for the page.
 */
export async function systemFetch<Result>(
  url: string,
  order: Order,
  read: (reply: Response) => Promise<Result>,
): Promise<Result> {
  const session = chromium.reduce((one, other) => (other.running < one.running ? other : one));
  session.running += 1;
  try {
    return await read(await send(url, order, session.network));
  } finally {
    session.running -= 1;
  }
}
