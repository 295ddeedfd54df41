// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { getFocusedSessionId, setFocusedPaneSession } from "@/renderer/chat/workspace/splitLayout";
import { installTestHost } from "../../../../dev/testing/host";
import { DesktopHttpError } from "../http";
import { createLoader } from "../loader";
import { fetchZavikApi } from "./auth";
import { fetchDesktopOrganizations, switchDesktopOrganization } from "./organizations";
import { readStoredUserProfile } from "./profile";
import { ensureFreshAccessToken, renewAfterUnauthorized } from "./renewal";
import { signOut } from "./signIn";
import { getTokens } from "./tokens";

const host = installTestHost();
const PAST = "2020-01-01T00:00:00.000Z";

beforeEach(async () => {
  await host.dev({ reset: true });
  host.stored.clear();
  host.stored.set("zavik.desktop.hostIdentity", "this computer");
  localStorage.clear();
  location.hash = "#/feed";
  vi.spyOn(console, "info").mockImplementation(() => {});
});

const renewals = () => host.requests("/v1/auth/refresh");

test("calls that find the token expired share one renewal and are repeated", async () => {
  const lent = vi.spyOn(host.api.localExecutor, "setAuth");
  const stale = await host.signIn("linyue", PAST);
  await Promise.all([fetchZavikApi("/v1/organizations"), fetchZavikApi("/v1/organizations")]);

  expect(await renewals()).toHaveLength(1);
  const { accessToken, refreshToken, organizationId } = await getTokens();
  expect(accessToken).not.toBe(stale.accessToken);
  expect({ refreshToken, organizationId }).toEqual({
    refreshToken: stale.refreshToken,
    organizationId: "qingyu",
  });
  expect(lent).toHaveBeenCalledWith(expect.objectContaining({ accessToken, organizationId }), {});
});

test("a refused token is renewed once, whatever the computer's clock says of it", async () => {
  await host.signIn("linyue");
  await host.dev({ revoke: "access" });
  await fetchZavikApi("/v1/organizations");
  await host.dev({ rules: [{ path: "/v1/organizations", status: 401, times: 9 }] });
  await expect(fetchZavikApi("/v1/organizations")).rejects.toMatchObject({ status: 401 });
  expect(await renewals()).toHaveLength(1);
});

test.each([
  ["a sleep", 8],
  ["its clock was set back", -8],
])("a token that came just before %s is renewed after it", async (_, hours) => {
  await host.signIn("linyue", PAST);
  const accessToken = await ensureFreshAccessToken();
  expect(await renewAfterUnauthorized(accessToken)).toBeNull();
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + hours * 3_600_000 });
  expect(await renewAfterUnauthorized(accessToken)).not.toBeNull();
  vi.useRealTimers();
});

test.each([
  ["has no expiry", {}],
  ["the computer's clock takes for expired", { expiresAt: PAST }],
])("a new token that %s is not renewed before each call", async (_which, ending) => {
  const { accessToken } = await host.signIn("linyue");
  await host.signIn("linyue", PAST);
  const body = { accessToken, ...ending };
  await host.dev({ rules: [{ path: "/v1/auth/refresh", status: 200, body }] });
  expect(await ensureFreshAccessToken()).toBe(accessToken);
  expect(await ensureFreshAccessToken()).toBe(accessToken);
  expect(await renewals()).toHaveLength(1);
});

test("a refused renewal ends the session and leaves the computer registered", async () => {
  await host.signIn("linyue", PAST);
  await host.dev({ revoke: "refresh" });
  await expect(fetchZavikApi("/v1/organizations")).rejects.toThrow(DesktopHttpError);

  expect([...host.stored.keys()]).toEqual(["zavik.desktop.hostIdentity"]);
  expect(readStoredUserProfile()).toBeNull();
  expect(location.hash).toBe("#/agent?expired=1");
});

test.each([502, 429, 408, 403])("a renewal answered %i signs nobody out", async (status) => {
  const session = await host.signIn("linyue", PAST);
  const unwell = { path: "/v1/auth/refresh", status, body: "<html>" };
  await host.dev({ rules: [{ ...unwell, times: 9 }] });
  await expect(fetchZavikApi("/v1/organizations")).rejects.toMatchObject({ status });
  await host.dev({ rules: [] });
  expect((await getTokens()).accessToken).toBe(session.accessToken);
  expect(location.hash).toBe("#/feed");
  await host.dev({ rules: [unwell] });
  await fetchZavikApi("/v1/organizations");
});

test("a renewal that somebody else's sign-in has overtaken changes nothing", async () => {
  await host.signIn("linyue", PAST);
  await host.dev({ rules: [{ path: "/v1/auth/refresh", hold: "renewal" }] });
  const token = ensureFreshAccessToken();
  const next = await host.signIn("chenmo");
  await host.dev({ release: "renewal" });

  expect(await token).toBeNull();
  expect((await getTokens()).accessToken).toBe(next.accessToken);
});

test("an organisation chosen while the token is renewed stays chosen", async () => {
  await host.signIn("linyue");
  host.stored.set("zavik.desktop.expiresAt", PAST);
  await host.dev({ rules: [{ path: "/v1/auth/refresh", hold: "renewal" }] });
  const token = ensureFreshAccessToken();
  await switchDesktopOrganization("harbor");
  await host.dev({ release: "renewal" });
  await token;
  expect((await getTokens()).organizationId).toBe("harbor");
});

test("after a switch nothing that was loaded for the old organisation arrives", async () => {
  await host.signIn("linyue");
  const members = createLoader<unknown>();
  await host.dev({ rules: [{ path: "/v1/organizations", hold: "list" }] });
  const loading = members.load(() => fetchZavikApi("/v1/organizations"));
  await expect.poll(() => host.requests("/v1/organizations")).toHaveLength(1);

  await switchDesktopOrganization("harbor");
  await host.dev({ release: "list" });
  await loading;
  expect(members.get().value).toBeUndefined();

  await fetchZavikApi("/v1/organizations");
  const sent = await host.requests("/v1/organizations*");
  expect(sent.map(({ path, headers }) => [path, headers["x-organization-id"]])).toEqual([
    ["/v1/organizations", "qingyu"],
    ["/v1/organizations/harbor/switch", "qingyu"],
    ["/v1/organizations", "harbor"],
  ]);
  expect(readStoredUserProfile()?.organizationName).toMatch(/^Harbor Lab/);
});

test("a list of organisations that a switch has overtaken names the new one", async () => {
  await host.signIn("linyue");
  await host.dev({ rules: [{ path: "/v1/organizations", hold: "list" }] });
  const list = fetchDesktopOrganizations();
  await expect.poll(() => host.requests("/v1/organizations")).toHaveLength(1);
  await switchDesktopOrganization("harbor");
  await host.dev({ release: "list" });
  expect((await list).activeOrganizationId).toBe("harbor");
  expect(readStoredUserProfile()?.organizationName).toMatch(/^Harbor Lab/);
});

test("signing out is no expiry, even if the service has ended the session before", async () => {
  await host.signIn("linyue", PAST);
  await host.dev({ rules: [{ path: "/v1/auth/*", status: 401, times: 2 }] });
  await signOut();
  expect(await renewals()).toHaveLength(1);
  expect((await getTokens()).accessToken).toBeNull();
  expect(location.hash).toBe("#/agent");
});

test("panes keep their chats for a new sign-in and for their organisation", async () => {
  await host.signIn("linyue");
  setFocusedPaneSession("ses01");
  await signOut();
  await host.signIn("linyue");
  expect(getFocusedSessionId()).toBe("ses01");

  await switchDesktopOrganization("harbor");
  expect(getFocusedSessionId()).toBeNull();
  setFocusedPaneSession("harbor01");
  await signOut();
  expect((await host.signIn("linyue")).activeOrganizationId).toBe("qingyu");
  expect(getFocusedSessionId()).toBe("ses01");
});

test("signing out ends its own session alone, although the service does not answer", async () => {
  await host.signIn("linyue");
  await host.dev({ rules: [{ path: "/v1/auth/logout", hold: "logout", times: 2 }] });
  vi.useFakeTimers();
  const first = signOut();
  await vi.advanceTimersByTimeAsync(3000);
  const second = signOut();
  await vi.advanceTimersByTimeAsync(2000);
  await first;
  expect((await getTokens()).accessToken).toBeNull();
  expect(location.hash).toBe("#/agent");

  const { accessToken } = await host.signIn("chenmo");
  await vi.advanceTimersByTimeAsync(3000);
  vi.useRealTimers();
  await second;
  expect((await getTokens()).accessToken).toBe(accessToken);
});
