// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { installTestHost } from "../../../../dev/testing/host";
import { refreshDesktopAuth } from "./auth";
import { beginMemberScope } from "./memberScope";
import { WorkspaceSignIn } from "./WorkspaceSignIn";

const host = installTestHost();
const page = document.body.appendChild(document.createElement("div"));
const root = createRoot(page);

const alerts = () => [...page.querySelectorAll("[role=alert]")].map((one) => one.textContent);
const press = (label: string) => {
  const button = [...page.querySelectorAll("button")].find(({ textContent }) =>
    textContent.startsWith(label),
  );
  return act(async () => button?.click());
};

beforeAll(async () => {
  vi.spyOn(host.api.secureStore, "get").mockRejectedValueOnce(new Error("EACCES"));
  await refreshDesktopAuth();
  await act(async () =>
    root.render(
      <LocaleProvider>
        <MemoryRouter initialEntries={["/agent?expired=1"]}>
          <WorkspaceSignIn />
        </MemoryRouter>
      </LocaleProvider>,
    ),
  );
});
afterAll(() => act(async () => root.unmount()));

test("a session that cannot be read is told of, and read again on request", async () => {
  expect(alerts()).toEqual(["EACCES刷新"]);
  await press("刷新");
  expect(alerts()).toEqual([]);
  expect(page.textContent).toContain("登录已失效，请重新登录");
});

test("a sign-in ends that, too", async () => {
  vi.spyOn(host.api.secureStore, "get").mockRejectedValueOnce(new Error("EACCES"));
  await act(refreshDesktopAuth);
  expect(alerts()).toEqual(["EACCES刷新"]);
  await act(async () => {
    beginMemberScope({ personId: "linyue", organizationId: "qingyu" });
    beginMemberScope(null);
  });
  expect(alerts()).toEqual([]);
});

test("a sign-in that fails leaves the host's words and the way to another one", async () => {
  const failure = "Error invoking remote method 'auth:browser-login': Error: 浏览器登录已超时";
  Object.assign(host.api, { startBrowserLogin: () => Promise.reject(new Error(failure)) });
  await press("在浏览器中登录");
  expect(alerts()).toEqual(["浏览器登录已超时"]);
  expect(page.textContent).not.toContain("登录已失效");
  expect(page.querySelector("button")?.disabled).toBe(false);
});
