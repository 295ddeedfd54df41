import { shell } from "electron";
import { beforeEach, expect, test, vi } from "vitest";
import { openLink } from "./links";
import { openPath } from "./openPath";

vi.mock("electron", () => ({ shell: { openExternal: vi.fn(async () => {}) } }));
vi.mock("./openPath", () => ({ openPath: vi.fn() }));
const ways = { openExternal: vi.mocked(shell.openExternal), openPath: vi.mocked(openPath) };

beforeEach(() => vi.clearAllMocks());

test.each([
  ["https://zavik.example/a?b#c", "openExternal", "https://zavik.example/a?b#c"],
  ["mailto:ann@zavik.example", "openExternal", "mailto:ann@zavik.example"],
  ["http://localhost:5173/feed/abc", "openExternal", "http://localhost:5173/feed/abc"],
  ["http://localhost/Users", "openExternal", "http://localhost/Users"],
  ["http://localhost/home/100%", "openExternal", "http://localhost/home/100%"],
  ["http://localhost:5173/Users/ann/My%20File.pdf", "openPath", "/Users/ann/My File.pdf"],
  ["http://[::1]/users/x/y", "openPath", "/users/x/y"],
  ["file:///Users/ann/notes.txt", "openPath", "/Users/ann/notes.txt"],
] as const)("%s goes to the system", async (address, way, target) => {
  await openLink(address);
  expect(ways[way]).toHaveBeenCalledExactlyOnceWith(target);
  expect(ways[way === "openPath" ? "openExternal" : "openPath"]).not.toHaveBeenCalled();
});

test.each([
  "javascript:alert(1)",
  "file:///a%2Fb",
  "ms-settings:",
  "data:text/html,x",
  "/feed",
  "",
])("%j opens nothing", async (address) => {
  await openLink(address);
  expect(shell.openExternal).not.toHaveBeenCalled();
  expect(openPath).not.toHaveBeenCalled();
});
