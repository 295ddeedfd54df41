import { expect, test } from "vitest";
import { resolveDesktopEventDetailLookup } from "./eventLookup";

test.each([
  [
    { eventId: " e1 ", slug: "abc" },
    { mode: "by-id", eventId: "e1" },
  ],
  [
    { eventId: " ", slug: "/abc" },
    { mode: "by-slug", slug: "abc" },
  ],
  [{ slug: " /%E5%91%A8%E6%8A%A5" }, { mode: "by-slug", slug: "周报" }],
  [{ slug: "//100%" }, { mode: "by-slug", slug: "100%" }],
])("the event of %o is looked up as %o", (event, lookup) => {
  expect(resolveDesktopEventDetailLookup(event)).toEqual(lookup);
});
