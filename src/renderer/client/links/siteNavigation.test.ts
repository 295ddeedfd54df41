import { expect, test } from "vitest";
import { navSectionCrumb, twoLevelShellBreadcrumbs } from "./siteNavigation";

test("a section is found by its exact path and does not lead to itself", () => {
  const feed = { href: "/feed", label: "同事圈" };
  expect(["/feed", "/feed/", "/plugins"].map((path) => navSectionCrumb(path, "zh"))).toEqual([
    feed,
    undefined,
    undefined,
  ]);
  expect(twoLevelShellBreadcrumbs(feed, "同事圈")).toEqual([{ label: "同事圈" }]);
  expect(twoLevelShellBreadcrumbs(feed, "发布 0.9")).toEqual([feed, { label: "发布 0.9" }]);
});
