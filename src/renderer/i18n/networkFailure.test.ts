import { expect, test } from "vitest";
import { isDesktopNetworkFailureMessage, stripIpcInvokePrefix } from "./networkFailure";

test.each([
  ["Error invoking remote method 'net:fetch': TypeError: fetch failed", true],
  ["Error invoking remote method 'net:fetch': Error: address refused", true],
  ["read ECONNRESET", true],
  ["UND_ERR_CONNECT_TIMEOUT", true],
  ["net::ERR_TUNNEL_CONNECTION_FAILED", true],
  ["HTTP 503: Service Unavailable", false],
  ["Failed to fetch", false],
])("%s: failure of the network: %s", (message, expected) => {
  expect(isDesktopNetworkFailureMessage(message)).toBe(expected);
});

test.each([
  ["Error invoking remote method 'net:fetch': Error: boom", "boom"],
  ["Error invoking remote method 'x': TypeError: bad", "TypeError: bad"],
  ["The disk said: Error: full", "The disk said: Error: full"],
])("%s reads %s", (message, expected) => {
  expect(stripIpcInvokePrefix(message)).toBe(expected);
});
