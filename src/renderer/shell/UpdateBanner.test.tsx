// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import type { DesktopApi } from "@/bridge/contract";
import type { DesktopUpdaterState } from "@/bridge/updater";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { UpdateBanner } from "./UpdateBanner";

test("a downloaded version is announced until it is put off, and the next one again", async () => {
  const ready = { status: "ready", availableVersion: "2.9.0.14", dismissedVersion: null };
  let tell: (state: DesktopUpdaterState) => void = () => {};
  const updater = {
    getState: async () => ready,
    onStatus: (listener: typeof tell) => {
      tell = listener;
      return () => {};
    },
    // The host is slow to confirm.
    dismiss: () => new Promise(() => {}),
  };
  window.api = { updater } as unknown as DesktopApi;
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  await act(async () => {
    root.render(
      <LocaleProvider>
        <UpdateBanner />
      </LocaleProvider>,
    );
  });

  expect(page.textContent).toContain("新版本已下载完成 2.9.0.14");
  await act(async () => page.querySelectorAll("button")[1]?.click());
  expect(page.textContent).toBe("");
  await act(async () => tell({ ...ready, availableVersion: "2.9.0.15" } as DesktopUpdaterState));
  expect(page.textContent).toContain("2.9.0.15");
  await act(async () => root.unmount());
});
