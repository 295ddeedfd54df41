import type { DesktopApi } from "@/bridge/contract";
import type { NetFetchRequest, NetFetchResult, NetStreamNews } from "@/bridge/netFetch";
import { applyDesktopSession } from "@/renderer/client/session/signIn";
import { keyHeader } from "../key.mjs";
import type { loggedRequests } from "../service/requestLog";
import { createService } from "../service/service";
import { switchesAt } from "./switches";

/**
 * Gives a test of the interface's rules a host: a secure store in memory, and requests that reach
 * a development service of its own without a network.
 */
export function installTestHost() {
  const service = createService();
  const stored = new Map<string, string>();

  async function netFetch(request: NetFetchRequest): Promise<NetFetchResult> {
    const { port } = new URL(request.url);
    const headers = new Headers();
    // Node hands header names on in lower case; the test's own DOM would keep their case.
    for (const [name, value] of Object.entries(request.headers ?? {})) {
      headers.set(name.toLowerCase(), value);
    }
    if (request.contentType) headers.set("content-type", request.contentType);
    const body = request.bodyBase64 ? Buffer.from(request.bodyBase64, "base64") : request.body;
    const base = port === "12001" ? service.runtime : service.web;
    const reply = await base.fetch(
      new Request(request.url, { method: request.method, headers, body }),
    );
    const bytes = Buffer.from(await reply.arrayBuffer());
    const binary = request.responseType === "binary";
    return {
      ok: reply.ok,
      status: reply.status,
      bodyText: binary ? "" : bytes.toString(),
      ...(binary && { bodyBase64: bytes.toString("base64") }),
      contentType: reply.headers.get("Content-Type"),
      contentDisposition: reply.headers.get("Content-Disposition"),
    };
  }

  const listeners = new Set<(news: { id: string; news: NetStreamNews }) => void>();
  const open = new Set<string>();

  /** Passes the reply on in one piece. */
  async function openStream({ id, request }: { id: string; request: NetFetchRequest }) {
    const tell = (news: NetStreamNews) => {
      if (open.has(id)) for (const listen of [...listeners]) listen({ id, news });
    };
    open.add(id);
    try {
      const reply = await api.netFetch({ ...request, responseType: "binary" });
      const headers = { "Content-Type": reply.contentType ?? "" };
      tell({ type: "reply", status: reply.status, headers });
      tell({ type: "piece", bytes: new Uint8Array(Buffer.from(reply.bodyBase64 ?? "", "base64")) });
      tell({ type: "end" });
    } catch (error) {
      tell({ type: "end", error: String(error) });
    }
  }

  const api = {
    netFetch,
    netStream: {
      open: openStream,
      close: (id: string) => void open.delete(id),
      onNews(listener: (news: { id: string; news: NetStreamNews }) => void) {
        listeners.add(listener);
        return () => void listeners.delete(listener);
      },
    },
    secureStore: {
      get: async (key: string) => stored.get(key) ?? null,
      set: async (key: string, value: string) => void stored.set(key, value),
      delete: async (key: string) => void stored.delete(key),
      clearAuth: async () => {
        for (const key of stored.keys())
          if (key !== "zavik.desktop.hostIdentity") stored.delete(key);
      },
    },
    localExecutor: {
      setAuth: async () => {},
      setPermissionMode: async () => {},
      setWorkspaceRoot: async () => {},
    },
  };
  window.api = api as unknown as DesktopApi;

  /** The switches of the development service: rules, held replies, sign-ins. */
  const dev = switchesAt("http://localhost:3000", service.web.fetch);

  async function requests(path: string) {
    const reply = await service.web.fetch(
      new Request(`http://localhost:3000/__dev?path=${encodeURIComponent(path)}`, {
        headers: keyHeader(),
      }),
    );
    return ((await reply.json()) as { requests: ReturnType<typeof loggedRequests> }).requests;
  }

  /** Signs a sample user in; with an expiry in the past, the access token is stale. */
  async function signIn(user: string, expiresAt?: string) {
    const { session } = await dev<{ session: SignedIn }>({ signIn: { user, expiresAt } });
    await applyDesktopSession({
      ...session,
      organizationId: session.activeOrganizationId,
      user: { ...session.user, organizationName: null, organizations: session.organizations },
    });
    return session;
  }

  return { api, stored, dev, requests, signIn };
}

interface SignedIn {
  accessToken: string;
  refreshToken: string;
  expiresAt: string;
  sessionId: string;
  activeOrganizationId: string;
  user: { id: string; email: string; displayName: string; avatarUrl: string | null };
  organizations: { id: string; name: string; slug: string; logoUrl: string | null }[];
}
