import { expect, test } from "vitest";
import { resolveDesktopExternalHref } from "./externalHref";
import { buildFeedEventPath, buildPluginDetailPath, resolveDesktopInAppPath } from "./inAppPaths";

test.each([
  ["/events/%E5%91%A8%E6%8A%A5?tab=comments#c1", "/feed/周报?tab=comments#c1"],
  ["/events/abc/", "/feed/abc"],
  ["/events/abc/history", null],
  ["/events/a%2Fb%3F100%25", "/feed/a%2Fb%3F100%25"],
  ["/org/workers/abc/edit", "/plugins/experts/abc"],
  ["/admin/workers/abc", "/plugins/experts/abc"],
  ["/org/workers/%E5%91%A8", "/plugins/experts/%E5%91%A8"],
  ["/org/workers/new", "/plugins"],
  ["/org/workers?tab=all", "/plugins"],
  ["/org/workers/", null],
  ["/agent?sessionId=%20s1%20", "/agent/s1"],
  ["/agent?sessionId=", "/agent?sessionId="],
  ["/agent/s1?x=1", "/agent/s1?x=1"],
  ["/settings?tab=update", "/settings?tab=update"],
  ["/settings/account", null],
  ["  /feed  ", "/feed"],
  ["/feedback", null],
  ["/plugins/skills/a?b#c", "/plugins/skills/a?b#c"],
  ["feed", null],
  ["", null],
  ["#", "/"],
  ["#docs", "/docs"],
  ["#/docs/d1", "/docs/d1"],
  ["HTTPS://example.com/feed", null],
  ["//example.com/feed", null],
  ["//", null],
  ["/", null],
])("%j opens %j", (href, path) => {
  expect(resolveDesktopInAppPath(href)).toBe(path);
});

test("an event's path holds its slug as one segment", () => {
  expect(buildFeedEventPath(" /%E5%91%A8%E6%8A%A5 ")).toBe("/feed/周报");
  expect(buildFeedEventPath("100%/a?b#c")).toBe("/feed/100%25%2Fa%3Fb%23c");
});

test("a plugin's page is named by the best id it has", () => {
  const item = { slug: "a/b", templateId: " ", connectionId: "", presetKey: " key " };
  expect(buildPluginDetailPath({ ...item, kind: "expert" })).toBe("/plugins/experts/a%2Fb");
  expect(buildPluginDetailPath({ ...item, kind: "skill" })).toBe("/plugins/skills/a%2Fb");
  expect(buildPluginDetailPath({ ...item, kind: "connection" })).toBe("/plugins/connections/key");
  expect(buildPluginDetailPath({ ...item, kind: "local" })).toBe("/plugins/local/a%2Fb");
});

test.each([
  ["help", "http://localhost:3000/help"],
  ["/help", "http://localhost:3000/help"],
  ["mailto:a@example.com", "mailto:a@example.com"],
  ["//", "http://localhost:3000/"],
])("outside the client %j is %s", (href, address) => {
  expect(resolveDesktopExternalHref(href)).toBe(address);
});
