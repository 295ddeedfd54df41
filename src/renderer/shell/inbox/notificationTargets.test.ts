import { expect, test } from "vitest";
import { desktopPathFromHref, isOnNotificationTarget } from "./notificationTargets";

test.each([
  ["/feed", "/feed"],
  ["/agent/ses01?message=m1", "/agent/ses01"],
  ["https://app.example.com/agent", "/agent"],
  ["/docs/release-playbook", "/docs"],
  ["/settings", "/settings"],
  ["/feed/notification-delay", null],
  ["/events/notification-delay", null],
  ["/docsearch", null],
  ["http://", null],
])("%s leads to %s", (href, path) => {
  expect(desktopPathFromHref(href)).toBe(path);
});

test.each([
  ["/agent/ses01", "/agent/ses01", true],
  ["/agent/ses02", "/agent/ses01", false],
  ["/agent/ses01", "/agent", false],
  ["/docs/handbook", "/docs/release-playbook", true],
  ["/feed", "/events/notification-delay", false],
])("on %s the target of %s shows: %s", (pathname, href, shows) => {
  expect(isOnNotificationTarget(pathname, href)).toBe(shows);
});
