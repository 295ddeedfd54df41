import { expect, test } from "vitest";
import { parseDebounce, resolveWebhookWorksitePolicy } from "./webhookPolicy";
import { slugifyWorksiteBase } from "./worksites";

const standard = {
  autoRun: true,
  debugOnly: false,
  debounceWindowSeconds: 300,
  ignoreKeywords: [],
};

test.each([
  [undefined, standard],
  [
    { ignoreKeywords: ["test"], other: 1 },
    { ...standard, ignoreKeywords: ["test"] },
  ],
  [
    { autoRun: false, minLevel: "error" },
    { ...standard, autoRun: false, minLevel: "error" },
  ],
  [{ autoRun: false, debounceWindowSeconds: 90_000 }, standard],
  [{ debugOnly: true, minLevel: "loud" }, standard],
])("the policy %o counts whole or not at all", (stored, policy) => {
  expect(resolveWebhookWorksitePolicy(stored)).toEqual(policy);
});

test("what is typed becomes an address and a number of seconds", () => {
  expect(slugifyWorksiteBase(" Sales Desk (Beta) ")).toBe("sales-desk-beta");
  expect(slugifyWorksiteBase("企微客服")).toBe("worksite");
  expect(slugifyWorksiteBase("a".repeat(60))).toHaveLength(48);
  expect(["", "0", "abc", "45s", "-5"].map(parseDebounce)).toEqual([300, 300, 300, 45, -5]);
});
