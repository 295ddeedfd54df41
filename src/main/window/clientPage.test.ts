import { pathToFileURL } from "node:url";
import { expect, test, vi } from "vitest";
import { clientPageUrl, isClientFile } from "./clientPage";

vi.mock("@electron-toolkit/utils", () => ({ is: { dev: false } }));

test.each([
  [`${clientPageUrl}#/feed`, true],
  [new URL("./README.md", clientPageUrl).href, true],
  [new URL("../../package.json", clientPageUrl).href, true],
  [pathToFileURL("/home/ann/README.md").href, false],
  ["file://server/README.md", false],
  ["https://example.com/", false],
  ["#/feed", false],
])("%s is the client's own: %s", (address, expected) => {
  expect(isClientFile(address)).toBe(expected);
});
