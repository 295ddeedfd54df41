import { expect, test } from "vitest";
import { presentDisplayName } from "./displayNames";

test.each([
  ["li_wei", null, "li_wei"],
  ["li_wei2", null, "li wei"],
  ["test", null, "test"],
  ["test1", null, "新成员"],
  ["a1", null, "新成员"],
  [" ", "chen.yu@example.com", "chen yu"],
  [null, null, "新成员"],
])("%o with the address %o is shown as %s", (name, email, shown) => {
  expect(presentDisplayName(name, email)).toBe(shown);
});
