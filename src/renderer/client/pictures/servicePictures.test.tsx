// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { beforeEach, expect, test, vi } from "vitest";
import { Picture } from "@/renderer/kit/images/Picture";
import { installTestHost } from "../../../../dev/testing/host";
import { beginMemberScope } from "../session/memberScope";
import { DesktopMarkdownImageAuthProvider } from "./DesktopMarkdownImageAuthProvider";
import { toAuthenticatedDesktopMediaUrl } from "./serviceMedia";
import { servicePictures } from "./servicePictures";

const WEB = "http://localhost:3000";
const API = "http://localhost:12001";

test.each([
  ["/api/images/abc_1/preview?x=1", `${API}/v1/media/image-assets/abc_1/file`],
  [`${WEB}/api/images/abc-1/file`, `${API}/v1/media/image-assets/abc-1/file`],
  ["https://elsewhere.example/api/images/abc/file", null],
  ["/api/images/a.b/file", null],
  ["/api/chat/attachments/a1/file?v=2#top", `${WEB}/api/chat/attachments/a1/file?v=2`],
  ["https://elsewhere.example/api/chat/attachments/a1/file", `${WEB}/api/chat/attachments/a1/file`],
  ["/api/documents/images/d1/file/", `${WEB}/api/documents/images/d1/file/`],
  ["/api/documents/images/d1/preview", null],
  // Written by agents to reach another path with the user's credentials.
  ["/api/chat/attachments/..\\..\\auth\\signout?/file", null],
  ["/api/documents/images/../../organizations/file", null],
  ["data:/api/documents/images/d1/file", null],
  ["https://elsewhere.example/photo.png", null],
])("%s is fetched with credentials from %s", (src, url) => {
  expect(toAuthenticatedDesktopMediaUrl(src)).toBe(url);
});

const host = installTestHost();
const HARBOUR = "/api/images/harbourposter/file";
const FILE = "/v1/media/image-assets/harbourposter/file";
let page: HTMLElement;
let root: ReturnType<typeof createRoot>;

beforeEach(async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  await host.dev({ reset: true });
  page = document.createElement("div");
  root = createRoot(page);
});

const draw = (...addresses: string[]) =>
  act(() =>
    root.render(
      <DesktopMarkdownImageAuthProvider>
        {addresses.map((src, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: one address may be drawn twice
          <Picture key={index} src={src} alt="" />
        ))}
      </DesktopMarkdownImageAuthProvider>,
    ),
  );
const drawn = () => [...page.querySelectorAll("img")].map((image) => image.src);
const settled = (count: number) => expect.poll(() => act(async () => drawn())).toHaveLength(count);
/** What stands in the place of one picture that is not drawn. */
async function named(text: string) {
  const placeholder = () => page.querySelector(":is(a, span[role=img]):not([aria-busy])");
  await expect.poll(() => act(async () => placeholder()?.textContent)).toBe(text);
  expect(drawn()).toEqual([]);
}

test("a picture that nobody draws any more is given up on its way, and comes for whoever is back", async () => {
  await host.signIn("linyue");
  await host.dev({ rules: [{ path: FILE, hold: "bytes" }] });
  const close = vi.spyOn(host.api.netStream, "close");
  await draw(HARBOUR);
  await expect.poll(() => host.requests(FILE)).toHaveLength(1);
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  await draw();
  await vi.advanceTimersByTimeAsync(1000);
  vi.useRealTimers();
  expect(close).toHaveBeenCalledOnce();
  await draw(HARBOUR);
  await settled(1);
  await host.dev({ release: "bytes" });
});

test("all who draw a picture share its bytes, which go a while after the last of them", async () => {
  await host.signIn("linyue");
  await host.dev({ rules: [{ path: FILE, hold: "bytes" }] });
  const revoked = vi.spyOn(URL, "revokeObjectURL");

  await draw(HARBOUR, HARBOUR);
  expect(page.querySelectorAll("[aria-busy=true]")).toHaveLength(2);
  await host.dev({ release: "bytes" });
  await settled(2);
  const [address = ""] = drawn();
  expect(address).toMatch(/^blob:/);
  expect(drawn()).toEqual([address, address]);
  expect(await host.requests(FILE)).toHaveLength(1);

  vi.useFakeTimers({ toFake: ["setTimeout"] });
  await draw(HARBOUR);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(revoked).not.toHaveBeenCalled();
  await draw();
  await draw(HARBOUR);
  expect(drawn()).toEqual([address]);
  await draw();
  await vi.advanceTimersByTimeAsync(600_000);
  expect(revoked).toHaveBeenCalledWith(address);
  vi.useRealTimers();
});

test("a picture that was sent from here is drawn without being fetched", async () => {
  await host.signIn("linyue");
  await servicePictures.keepSent(HARBOUR, new File(["x"], "a.png", { type: "image/png" }));
  await draw(HARBOUR);
  await settled(1);
  expect(await host.requests(FILE)).toEqual([]);
});

test("another session fetches anew, and a picture that failed is tried again", async () => {
  await host.signIn("linyue");
  await host.dev({ rules: [{ path: FILE, status: 500, times: 2 }] });
  vi.spyOn(console, "warn").mockImplementation(() => {});
  await draw(HARBOUR);
  await named("");

  await draw();
  await draw(HARBOUR);
  await named("");
  window.dispatchEvent(new Event("focus"));
  await expect.poll(() => act(async () => drawn()[0])).toMatch(/^blob:/);

  await draw();
  await draw(HARBOUR);
  await settled(1);
  const [before] = drawn();
  expect(before).toMatch(/^blob:/);

  beginMemberScope(null);
  await draw(HARBOUR, HARBOUR);
  await settled(2);
  expect(drawn()[1]).not.toBe(before);
});

const hugePicture = Buffer.from("89504e470d0a1a0a0000000d4948445200004e2000004e20", "hex");

test.each([
  ["https://elsewhere.example/a.png?secret", "elsewhere.example"],
  ["https:elsewhere.example/a.png", "elsewhere.example"],
  ["http://127.0.0.5:7777/a.png", "127.0.0.5:7777"],
  ["//elsewhere.example/a.png", "elsewhere.example"],
  ["data: image/svg+xml,<svg/>", ""],
  ["file:///home/ann/a.%73vg", ""],
  [`data:image/png;base64,${hugePicture.toString("base64")}`, ""],
  [HARBOUR, ""],
])("the picture %s is not drawn", async (src, name) => {
  await host.signIn("linyue");
  await host.dev({ rules: [{ path: FILE, status: 200, body: "<svg/>", type: "image/svg+xml" }] });
  await draw(src);
  await named(name);
});
