import { expect, test } from "vitest";
import { desktopPathFromHref, isOnNotificationTarget } from "./notificationTargets";

test.each([
  ["/feed", "/feed"],
  ["/agent?sessionId=ses01", "/agent/ses01"],
  ["https://app.example.com/docs/release-playbook", "/docs/release-playbook"],
  ["/events/通知延迟", "/feed/通知延迟"],
  ["/docsearch", null],
  ["http://", null],
])("%s leads to %s", (href, path) => {
  expect(desktopPathFromHref(href)).toBe(path);
});

test.each([
  ["/agent/ses01", "/agent/ses01", true],
  ["/agent/ses02", "/agent/ses01", false],
  ["/agent/ses01", "/agent", false],
  ["/docs/handbook", "/docs/release-playbook", false],
  ["/feed/%E5%91%A8%E6%8A%A5", "/events/周报", true],
  ["/feed", "/members", false],
])("on %s the target of %s shows: %s", (pathname, href, shows) => {
  expect(isOnNotificationTarget(pathname, href)).toBe(shows);
});
