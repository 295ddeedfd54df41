// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { installTestHost } from "../../../../dev/testing/host";
import { classifyDesktopWebApiRequest, shouldUseBinaryNetFetchResponse } from "./webApiAddresses";
import { installDesktopWebApiFetchInterceptor } from "./webApiFetch";

const WEB = "http://localhost:3000";
const API = "http://localhost:12001/";
const PAGE = "http://localhost:5173";

test.each([
  ["/api/events/e1/content?x=1", `${WEB}/api/events/e1/content?x=1`],
  [" /api", `${WEB}/api`],
  ["/apiary", null],
  ["api/events", null],
  ["", null],
  ["//elsewhere.example/api/events", null],
  [`${WEB}/api/events/a%2Fb`, `${WEB}/api/events/a%2Fb`],
  [`${WEB}/v1/events`, null],
  [`${PAGE}/api/events?q=a`, `${WEB}/api/events?q=a`],
  ["https://elsewhere.example/api/events", null],
  [`${WEB}.elsewhere.example/api/events`, null],
  [`${WEB}@elsewhere.example/api/events`, null],
  ["/\\elsewhere.example/api/events", `${WEB}/api/events`],
  ["/api/auth/session", null],
  [`${WEB}/api/auth/csrf`, null],
  ["/api/authors", `${WEB}/api/authors`],
  ["blob:http://localhost:3000/api/events", null],
  ["data:text/plain,/api/events", null],
  ["file:///api/events", null],
  [
    "/api/agents/a1/document-bindings?limit=5",
    "http://localhost:12001/v1/agents/a1/document-bindings?limit=5",
  ],
  [
    "https://elsewhere.example/api/agents/a1/event-bindings",
    "http://localhost:12001/v1/agents/a1/event-bindings",
  ],
  ["/api/agents/a1/document-bindings/", `${WEB}/api/agents/a1/document-bindings/`],
])("a request to %o goes to %o", (address, url) => {
  expect(classifyDesktopWebApiRequest(address, WEB, API, PAGE)).toBe(url);
});

test.each([
  ["/api/events/e1/export?format=json", "", false],
  ["/api/events/e1/export?format=md", "", true],
  ["/api/events/e1/export", "", true],
  ["/api/reports?format=PDF", "", true],
  ["/api/chat/attachments/a1/file", "", true],
  ["/api/chat/attachments/a1", "", false],
  ["/api/events/e1", "application/pdf, */*", true],
])("whether the reply of %s for %o is a file: %o", (path, accept, isFile) => {
  expect(shouldUseBinaryNetFetchResponse(WEB + path, new Headers({ accept }))).toBe(isFile);
});

const host = installTestHost();
const fetchDirectly = vi.fn(async () => new Response("from the network"));
window.fetch = fetchDirectly;
installDesktopWebApiFetchInterceptor(WEB, API);

beforeEach(async () => {
  await host.dev({ reset: true });
  host.stored.clear();
  vi.spyOn(console, "info").mockImplementation(() => {});
  fetchDirectly.mockClear();
});

/** Lets the service give one answer to whatever comes next. */
const answer = (status: number, body: unknown, type?: string) =>
  host.dev({ rules: [{ path: "*", status, body, type }] });

test("a request of a screen travels as the signed-in user", async () => {
  const { accessToken } = await host.signIn("linyue");
  await answer(200, { saved: true });
  const headers = { "Content-Type": "application/json" };
  const init = { method: "put", headers, body: '{"title":"周会"}' };
  const reply = await fetch("/api/events/e1/content", init);

  expect(await reply.json()).toEqual({ saved: true });
  const [request] = await host.requests("/api/events/e1/content");
  expect(request).toMatchObject({ method: "PUT", body: { title: "周会" } });
  expect(request?.headers).toMatchObject({
    authorization: `Bearer ${accessToken}`,
    "x-organization-id": "qingyu",
    "content-type": "application/json",
  });
});

test("a deletion carries its body, and its empty reply is a success", async () => {
  await host.signIn("linyue");
  await answer(204, "");
  const path = "/api/agents/scout/skill-packs/builtins";
  const headers = { "Content-Type": "application/json" };
  const reply = await fetch(path, { method: "DELETE", headers, body: '{"skillSlug":"wecom"}' });

  expect([reply.ok, reply.status, await reply.text()]).toEqual([true, 204, ""]);
  expect((await host.requests(path))[0]?.body).toEqual({ skillSlug: "wecom" });
});

test("a form arrives as a form, a file as a file", async () => {
  await host.signIn("linyue");
  const form = new FormData();
  form.append("file", new File(["diagram"], "plan.png", { type: "image/png" }));
  await answer(200, { image: { url: "/x" } });
  await fetch("/api/events/e1/images", { method: "POST", body: form });
  expect((await host.requests("/api/events/e1/images"))[0]?.body).toMatchObject({
    files: [{ name: "file", fileName: "plan.png", type: "image/png", size: 7 }],
  });

  await answer(200, "%PDF", "application/pdf");
  const reply = await fetch("/api/events/e1/export?format=pdf");
  const file = await reply.blob();
  expect([file.type, await file.text()]).toEqual(["application/pdf", "%PDF"]);
});

test("what the caller has set stays, and other requests are left alone", async () => {
  await host.signIn("linyue");
  await answer(200, {});
  const request = new Request(`${WEB}/api/x`, {
    method: "POST",
    headers: { Authorization: "Bearer own", "X-Kind": "a" },
    body: "text",
  });
  await fetch(request, { headers: { "X-Kind": "b" } });
  expect((await host.requests("/api/x"))[0]).toMatchObject({
    method: "POST",
    headers: { authorization: "Bearer own", "x-kind": "b", "x-organization-id": "qingyu" },
    body: { size: 4 },
  });

  const init = { method: "POST" };
  expect(await (await fetch("/api/auth/session", init)).text()).toBe("from the network");
  expect(fetchDirectly).toHaveBeenCalledExactlyOnceWith("/api/auth/session", init);
});

test("a 401 is final after a renewal", async () => {
  await host.signIn("linyue");
  await host.dev({ rules: [{ path: "/api/x", times: 3, status: 401, body: { error: "no" } }] });
  expect((await fetch("/api/x")).status).toBe(401);
  expect(await host.requests("/api/x")).toHaveLength(2);
});
