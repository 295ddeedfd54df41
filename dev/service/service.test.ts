/*
 * Tests the service from outside: sign-in, tokens, organizations, cross-origin headers, rules and
 * the request log. Most calls go straight to the two Hono apps in memory; a real server runs
 * beside them for the one case that needs a network connection. The switches steer the service
 * during a test, and state is shared between tests, so each one starts with a reset and a new
 * client.
 */
import { serve } from "@hono/node-server";
import { afterAll, beforeEach, expect, test } from "vitest";
import { keyHeader } from "../key.mjs";
import { createService } from "./service";
import { clientOf, setSwitches, type TestClient } from "./testClient";

const { runtime, web } = createService();
let linyue: TestClient;
/**
 * Port 0 lets the system pick a free port, so the tests can run beside a service that is already
 * up.
 */
const server = serve({ fetch: runtime.fetch, port: 0, hostname: "127.0.0.1" });

afterAll(() => server.close());
// A new client each time matters because one test revokes tokens, and a client kept from before
// could hold a dead one.
beforeEach(async () => {
  await setSwitches({ reset: true });
  linyue = clientOf("linyue");
});

/**
 * 64 characters, which have to come back unchanged in the redirect.
 */
const state = "0123456789abcdef".repeat(4);
/**
 * The redirect is encoded so that it stays a single parameter. `query` is appended as it is and
 * has to start with "&".
 */
const signInPage = (redirect: string, query = "") =>
  web.request(`/auth/desktop?state=${state}&redirect_uri=${encodeURIComponent(redirect)}${query}`);

test("a sign-in goes back to the client with a code that works once", async () => {
  const page = await (await signInPage("http://127.0.0.1:4000/callback")).text();
  // As many buttons as there are people in the sample data.
  expect(page.match(/<button /g)).toHaveLength(7);
  expect((await signInPage("https://elsewhere.example/callback")).status).toBe(400);

  // With `as` no page is shown: the answer is the redirect itself, carrying the code.
  const redirect = await signInPage("http://127.0.0.1:4000/callback", "&as=tomas");
  // Without a location header, `new URL("")` throws and the test fails right here.
  const target = new URL(redirect.headers.get("location") ?? "");
  expect([redirect.status, target.port, target.searchParams.get("state")]).toEqual([
    302,
    "4000",
    state,
  ]);

  // A function, so that the same code can be sent twice: the first exchange opens a session, the
  // second gets 400.
  const exchange = () =>
    web.request("/api/auth/desktop/exchange", {
      method: "POST",
      body: JSON.stringify({ code: target.searchParams.get("code") }),
    });
  const session = await (await exchange()).json();
  expect(session).toMatchObject({ activeOrganizationId: "qingyu", user: { id: "tomas" } });
  expect((await exchange()).status).toBe(400);
});

test("tokens outlive a reset, and end when they expire, are revoked or signed out", async () => {
  const refresh = (refreshToken: string) =>
    linyue.runtime("POST /v1/auth/refresh", { refreshToken });
  expect((await linyue.runtime("GET /v1/organizations")).status).toBe(200);

  // This sign-in is separate from the client's own, and its access token has expired from the
  // start. The refresh token still works, so the expiry doesn't end the sign-in.
  const { session } = await setSwitches({
    signIn: { user: "linyue", expiresAt: "2020-01-01T00:00:00.000Z" },
  });
  const stale = { Authorization: `Bearer ${session.accessToken}` };
  expect((await linyue.runtime("GET /v1/organizations", undefined, stale)).status).toBe(401);
  const renewed = await refresh(session.refreshToken);
  const fresh = { Authorization: `Bearer ${renewed.body.accessToken}` };
  expect((await linyue.runtime("GET /v1/organizations", undefined, fresh)).status).toBe(200);

  // Signing out names only the refresh token, yet the access token renewed from it ends too.
  await linyue.runtime("POST /v1/auth/logout", { refreshToken: session.refreshToken }, fresh);
  expect((await linyue.runtime("GET /v1/organizations", undefined, fresh)).status).toBe(401);
  expect((await refresh(session.refreshToken)).status).toBe(401);

  const other = clientOf("suqing");
  // Access tokens go first, so that the refresh in between shows that the other kind survived.
  await setSwitches({ revoke: "access" });
  expect((await other.runtime("GET /v1/organizations")).status).toBe(401);
  expect((await refresh(other.session.refreshToken)).status).toBe(200);
  await setSwitches({ revoke: "refresh" });
  expect((await refresh(other.session.refreshToken)).status).toBe(401);
});

// Three answers for the same paths: 200 for a member who selected qingyu, 404 for the same member
// with harbor selected, since the record isn't there, and 403 for somebody who isn't in harbor at
// all.
test("no call reaches into an organisation that isn't selected, or isn't the user's", async () => {
  const tomas = clientOf("tomas");
  const inHarbor = clientOf("tomas", "harbor");
  const chenmo = clientOf("chenmo", "harbor");
  const paths = [
    "/v1/events/by-id/evt01",
    "/v1/documents/by-slug/handbook",
    "/v1/agents/scout/skills",
    "/v1/events/by-id/evt01/comments",
  ];
  for (const path of paths) {
    expect([path, (await tomas.runtime(`GET ${path}`)).status]).toEqual([path, 200]);
    expect([path, (await inHarbor.runtime(`GET ${path}`)).status]).toEqual([path, 404]);
    expect([path, (await chenmo.runtime(`GET ${path}`)).status]).toEqual([path, 403]);
  }
  // The old organisation's header must not stop a switch to the new one.
  expect((await chenmo.runtime("POST /v1/organizations/qingyu/switch")).status).toBe(200);
  // Switching skips the membership check on the header, but the organization to switch to still
  // has to be one of the user's.
  expect((await chenmo.runtime("POST /v1/organizations/harbor/switch")).status).toBe(403);
});

test("a page from a file may call and read the session of a new chat", async () => {
  // What a browser sends ahead of the real request. It carries no token, so it has to be answered
  // before sign-in is checked.
  const preflight = await runtime.request("/v1/chat/stream", {
    method: "OPTIONS",
    headers: { Origin: "null", "Access-Control-Request-Headers": "authorization,content-type" },
  });
  expect(preflight.status).toBe(204);
  // A refusal needs the headers as well, or the page couldn't read the 401.
  const refused = await runtime.request("/v1/chat/sessions", { headers: { Origin: "null" } });
  expect(refused.status).toBe(401);
  for (const { headers } of [preflight, refused]) {
    expect(headers.get("access-control-allow-origin")).toBe("null");
    expect(headers.get("access-control-expose-headers")).toBe("X-Chat-Session-Id");
  }
  expect(preflight.headers.get("access-control-allow-headers")).toContain("authorization");
});

test("rules answer, hold and cut the requests that they name, and no others", async () => {
  await setSwitches({
    rules: [
      { path: "/v1/version", times: 2, status: 503, body: "<html>", type: "text/html" },
      { method: "POST", path: "/v1/documents*", hold: "first" },
      { path: "/v1/organizations", drop: "before" },
    ],
  });
  // The first rule is used up after two requests, so the third reaches the real route, which needs
  // no sign-in.
  const version = async () => (await runtime.request("/v1/version")).status;
  expect([await version(), await version(), await version()]).toEqual([503, 503, 200]);

  // Turns true as soon as the held request settles, whether it succeeds or fails.
  let isAnswered = false;
  const held = linyue.runtime("POST /v1/documents", { title: "等一等" }).finally(() => {
    isAnswered = true;
  });
  // Its path fits the held pattern but its method doesn't, so it passes. Waiting for it also gives
  // the POST time to arrive before the check that it is still open.
  await linyue.runtime("GET /v1/documents/browse");
  expect(isAnswered).toBe(false);
  await setSwitches({ release: "first" });
  expect((await held).status).toBe(200);

  // `address()` may also return a string or null, hence the check on its type.
  const address = server.address();
  const port = typeof address === "object" ? address?.port : 0;
  // Goes through the real server, because a cut connection shows as a failed fetch.
  const call = () => fetch(`http://127.0.0.1:${port}/v1/organizations`);
  await expect(call()).rejects.toThrow();
  // The rule gives no `times` and has cut one call. The next one gets through to the sign-in
  // check, and 401 is right because it carries no token.
  expect((await call()).status).toBe(401);
});

test("strangers get neither the switches nor a token", async () => {
  const command = {
    method: "POST",
    body: JSON.stringify({ invoke: { tool: "desktop_shell_run" } }),
  };
  expect((await web.request("/__dev", command)).status).toBe(401);
  expect((await runtime.request("/__dev", { headers: { "X-Dev-Key": "" } })).status).toBe(401);

  // Replaces the last part of the token, its signature, and keeps the rest: "a.b.c" is reversed to
  // c, b, a, loses c, is turned back to a, b and ends in 64 zeros. The claims stay genuine, so
  // only the signature can be the reason for the 401.
  const [, ...claims] = linyue.session.accessToken.split(".").reverse();
  const forged = [...claims.reverse(), "0".repeat(64)].join(".");
  const stranger = { Authorization: `Bearer ${forged}` };
  expect((await linyue.runtime("GET /v1/organizations", undefined, stranger)).status).toBe(401);

  const redirect = encodeURIComponent("http://127.0.0.1:4000/callback");
  const signIn = `/auth/desktop?state=${state}&redirect_uri=${redirect}&as=linyue`;
  // The address is a valid sign-in; the foreign Origin alone makes it a 403.
  const fromAnotherPage = { headers: { Origin: "https://elsewhere.example" } };
  expect((await web.request(signIn, fromAnotherPage)).status).toBe(403);
  // A name of a stranger's that leads to this computer.
  expect((await web.request(`http://elsewhere.example:3000${signIn}`)).status).toBe(403);
});

test("the log shows what was sent, without secrets", async () => {
  const form = new FormData();
  // The content is three bytes, which is the size that the log has to show in place of the file
  // itself.
  form.set("file", new File(["png"], "a.png", { type: "image/png" }));
  await linyue.web("POST /api/chat/attachments", form);
  await linyue.runtime("POST /v1/org/connectors/wecom/credentials", {
    botId: "b1",
    botSecret: "hush",
  });
  const log = await web.request("/__dev?method=POST&path=*", { headers: keyHeader() });
  // `toMatchObject` wants an array of the same length, so exactly these two requests may be
  // logged, in the order they were sent. The secret is masked while the id beside it stays
  // readable.
  expect(await log.json()).toMatchObject({
    requests: [
      { base: "W", status: 200, body: { files: [{ name: "file", fileName: "a.png", size: 3 }] } },
      { base: "R", status: 200, body: { botId: "b1", botSecret: "•••" } },
    ],
  });
});
