// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { formatApiError, isRetryableDesktopFetchError } from "./errors";
import { DesktopHttpError } from "./http";

const failed = "Request failed. Please try again.";
const offline = "Network temporarily unavailable. Please try again.";
const fromHost = (channel: string, text: string) =>
  new Error(`Error invoking remote method '${channel}': Error: ${text}`);

test.each([
  ["a thrown text", "no", failed],
  ["an empty message", new Error(" "), failed],
  ["a refused connection", fromHost("net:fetch", "read ECONNRESET"), offline],
  ["a blocked address", fromHost("net:fetch", "Blocked desktop net fetch: ftp://x"), offline],
  ["the host's own words", fromHost("auth:browser-login", "浏览器登录已超时"), "浏览器登录已超时"],
  ["a fault of the page", new SyntaxError("The service has sent no list."), failed],
  ["a fault of the host", new Error("Error invoking remote method 'x': TypeError: bad"), failed],
  ["a gateway's page", new DesktopHttpError(502, "<html><body>Bad"), `${failed} (502)`],
  ["a refusal without a word", new DesktopHttpError(503, ""), `${failed} (503)`],
  ["a page without a status", new Error("<!doctype html>"), failed],
  ["a refusal with a reason", new DesktopHttpError(409, '{"error":" 已被修改 "}'), "已被修改"],
  ["a refusal without one", new DesktopHttpError(409, '{"ok":false}'), 'HTTP 409: {"ok":false}'],
  [
    "a long refusal",
    new DesktopHttpError(400, JSON.stringify({ trace: "x".repeat(300), detail: "太长" })),
    "太长",
  ],
  [
    "a refusal that the host has met",
    fromHost("local-executor:approve-pairing", 'pairing approve failed (403): {"error":"无权限"}'),
    "无权限",
  ],
  [
    "a refusal without a word that the host has met",
    fromHost("local-executor:create-pairing", "pairing session failed (409): "),
    `${failed} (409)`,
  ],
  [
    "a gateway's page that the host has met",
    fromHost("local-executor:list-pairings", "pairings list failed (502): <!DOCTYPE html>\n<html>"),
    `${failed} (502)`,
  ],
])("%s reads as a line for the user", (_case, error, line) => {
  expect(formatApiError(error, "en")).toBe(line);
});

test("only what may pass by itself is worth a second try", () => {
  const statuses = [400, 401, 404, 408, 409, 429, 500, 503];
  const retried = statuses.filter((status) =>
    isRetryableDesktopFetchError(new DesktopHttpError(status, "")),
  );
  expect(retried).toEqual([408, 429, 500, 503]);
  expect(isRetryableDesktopFetchError(new Error("socket hang up"))).toBe(true);
  expect(isRetryableDesktopFetchError("Unexpected token")).toBe(false);
  const ofHost = ["pairings list failed (503): ", "pairings list failed (403): "];
  expect(ofHost.map((text) => isRetryableDesktopFetchError(fromHost("x", text)))).toEqual([
    true,
    false,
  ]);
});
