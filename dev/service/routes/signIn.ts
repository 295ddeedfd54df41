/*
 * Signs a desktop client in by way of the browser. The page at /auth/desktop lists the users;
 * choosing one leads back with a short-lived code, which the client exchanges for its sign-in.
 * Afterwards the refresh token renews access or ends the sign-in.
 */
import { type Base, bodyOf, isLoopback, refusal } from "../call";
import { signInPage } from "../pages/signInPage";
import { endSignIn, readToken, refreshAccess, signIn } from "../signIns";
import { newId, store } from "../store/store";

const FIVE_MINUTES = 300_000;

/**
 * Codes that were issued and not yet exchanged. They live in memory alone, so a restart voids
 * them.
 */
const codes = new Map<string, { userId: string; expiresAt: number }>();

export function serveSignIn(runtime: Base, web: Base): void {
  web.get("/auth/desktop", (call) => {
    const { state = "", redirect_uri = "", as } = call.req.query();
    // The state must be 64 hexadecimal digits; it returns unchanged in the redirect, so the client
    // can match the answer to its own request.
    if (!/^[0-9a-f]{64}$/i.test(state)) throw refusal(400, "登录链接不完整，请回到客户端重试");
    if (!isLoopback(redirect_uri)) throw refusal(400, "登录只能回到本机的客户端");
    if (!as) return call.html(signInPage([...store.user.values()], { state, redirect_uri }));
    // A person comes here with a browser. The code is not for the scripts of other pages.
    if (call.req.header("origin")) throw refusal(403, "请在浏览器中登录");
    if (!store.user.has(as)) throw refusal(400, "没有这个用户");

    const code = newId("code");
    codes.set(code, { userId: as, expiresAt: Date.now() + FIVE_MINUTES });
    // Setting the parameters through URL keeps any others that the address already had.
    const target = new URL(redirect_uri);
    target.searchParams.set("code", code);
    target.searchParams.set("state", state);
    return call.redirect(target.href);
  });

  web.post("/api/auth/desktop/exchange", async (call) => {
    const { code = "", device } = await bodyOf<{ code: string; device: object }>(call);
    const issued = codes.get(code);
    // The code goes before it is judged, so it works once at most, and an expired one is cleared
    // too.
    codes.delete(code);
    if (!issued || issued.expiresAt < Date.now()) {
      throw refusal(400, "登录码无效或已过期，请重新登录");
    }
    return call.json(signIn(issued.userId, device));
  });

  runtime.post("/v1/auth/refresh", async (call) => {
    const { refreshToken = "" } = await bodyOf<{ refreshToken: string }>(call);
    const token = readToken("refresh", refreshToken);
    if (!token) throw refusal(401, "登录已失效，请重新登录");
    return call.json(refreshAccess(token));
  });

  runtime.post("/v1/auth/logout", async (call) => {
    const { refreshToken = "" } = await bodyOf<{ refreshToken: string }>(call);
    const token = readToken("refresh", refreshToken);
    // An unknown token is no error: the client is signed out either way.
    if (token) endSignIn(token);
    return call.json({});
  });
}
