import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { createServer, type RequestListener } from "node:http";
import { app, shell } from "electron";
import type { BrowserLoginSession } from "@/bridge/browserLogin";
import { zavikConfig } from "@/bridge/serviceAddresses";
import { renderBrowserLoginCallbackPage } from "./browserLoginPage";
import { readOrCreateDesktopClientDeviceId } from "./clientDeviceId";
import { netFetchJson } from "./network/netFetch";
import { parseJsonObject } from "./runtime/json";

const BROWSER_LOGIN_TIMEOUT_MS = 5 * 60_000;

const successPage = renderBrowserLoginCallbackPage(
  true,
  "Zavik Desktop · 已连接",
  "已连接 Zavik Desktop",
  "可以关闭此窗口，返回 Zavik Desktop 继续使用。",
);

const failurePage = renderBrowserLoginCallbackPage(
  false,
  "Zavik Desktop · 登录未完成",
  "登录回调无效",
  "登录回调无效，请返回 Zavik Desktop 后重新发起登录。",
);

/** Answers the browser on its way back; only a callback that knows the state brings a code. */
function answerCallback(state: string, onCode: (code: string) => void): RequestListener {
  return (request, response) => {
    const [path, query] = (request.url ?? "").split("?");
    if (request.method !== "GET" || path !== "/callback") {
      response.writeHead(404).end();
      return;
    }
    const answers = new URLSearchParams(query);
    const code = answers.get("code");
    const valid = code && answers.get("state") === state;
    response.writeHead(valid ? 200 : 400, { "Content-Type": "text/html; charset=utf-8" });
    response.end(valid ? successPage : failurePage);
    if (valid) onCode(code);
  };
}

async function openSystemBrowser(url: URL) {
  try {
    await shell.openExternal(url.href);
  } catch {
    throw new Error("无法打开系统浏览器，请检查默认浏览器设置后重试。");
  }
}

/** Sends the user to the sign-in page and waits for the one-time code that it sends back. */
async function receiveCode(webBase: string, signal: AbortSignal): Promise<string> {
  const state = randomBytes(32).toString("hex");
  const server = createServer();
  let timer: NodeJS.Timeout | undefined;
  try {
    server.listen(0, "127.0.0.1");
    await once(server, "listening", { signal });
    const address = server.address();
    if (!address || typeof address === "string") {
      throw new Error("无法启动本地登录回调服务。");
    }
    const code = new Promise<string>((resolve, reject) => {
      server.on("request", answerCallback(state, resolve));
      timer = setTimeout(
        () => reject(new Error("浏览器登录已超时，请重试。")),
        BROWSER_LOGIN_TIMEOUT_MS,
      );
      signal.addEventListener("abort", reject);
    });
    const page = new URL("/auth/desktop", webBase);
    page.searchParams.set("state", state);
    page.searchParams.set("redirect_uri", `http://127.0.0.1:${address.port}/callback`);
    console.info(`[auth] open browser login → ${webBase}`);
    // Some systems report the launch only when the browser ends, long after the code has come.
    return await Promise.race([code, openSystemBrowser(page).then(() => code)]);
  } finally {
    clearTimeout(timer);
    server.close();
  }
}

/** What the service answers; a reply that is refused or broken may lack any of it. */
interface ExchangeReply extends Partial<Omit<BrowserLoginSession, "user" | "organizations">> {
  error?: unknown;
  user?: Partial<NonNullable<BrowserLoginSession["user"]>> | null;
  organizations?: Partial<BrowserLoginSession["organizations"][number]>[] | null;
}

async function exchangeDesktopHandoffInMain(
  webBase: string,
  code: string,
  signal: AbortSignal,
): Promise<BrowserLoginSession> {
  const request = {
    url: `${webBase}/api/auth/desktop/exchange`,
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({
      code,
      device: {
        label: "Zavik Desktop",
        platform: "electron",
        clientDeviceId: readOrCreateDesktopClientDeviceId(app.getPath("userData")),
      },
    }),
  };
  const { ok, status, bodyText } = await netFetchJson(request, signal);
  const reply: ExchangeReply = parseJsonObject(bodyText) ?? {};
  const { accessToken, refreshToken, expiresAt, sessionId } = reply;
  if (!ok || !accessToken || !refreshToken || !expiresAt || !sessionId) {
    const reason = typeof reply.error === "string" && reply.error;
    throw new Error(reason || `登录兑换失败（${status}）`);
  }

  const { id, email, displayName = null, avatarUrl = null } = reply.user ?? {};
  const organizations = (reply.organizations ?? []).flatMap(
    ({ id, name, slug, isDefault, logoUrl = null }) =>
      id && name && slug ? [{ id, name, slug, isDefault, logoUrl }] : [],
  );
  const activeOrganizationId = reply.activeOrganizationId ?? null;
  const active = organizations.find((organization) => organization.id === activeOrganizationId);
  return {
    accessToken,
    refreshToken,
    expiresAt,
    sessionId,
    activeOrganizationId,
    user: id && email ? { id, email, displayName, avatarUrl } : null,
    organizationName: active?.name.trim() || organizations[0]?.name.trim() || null,
    organizations,
  };
}

let latestAttempt: AbortController | undefined;

/** A page that is loaded anew would never hear who has signed in. */
export function giveUpBrowserLogin() {
  latestAttempt?.abort();
}

/**
 * Signs the user in on the service's web site, in the system's browser. Nobody can tell when the page
 * there is closed: whoever asks again begins anew, and the attempt before ends with null.
 */
export async function startBrowserLogin(
  webBase = zavikConfig.webBaseUrl,
): Promise<BrowserLoginSession | null> {
  giveUpBrowserLogin();
  const attempt = new AbortController();
  latestAttempt = attempt;
  try {
    const code = await receiveCode(webBase, attempt.signal);
    return await exchangeDesktopHandoffInMain(webBase, code, attempt.signal);
  } catch (error) {
    if (attempt.signal.aborted) return null;
    throw error;
  }
}
