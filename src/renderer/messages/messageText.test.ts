import { expect, test } from "vitest";
import { rewriteLegacyAgentRunTriggerDisplay } from "./messageText";

test.each([
  ["[周报 · handoff]\n请看一下", "评论区触发执行\n请看一下"],
  ["[Weekly digest · handoff]", "评论区触发执行"],
  ["[Weekly digest · cron]\nGo", "[Weekly digest · cron]\nGo"],
  ["See [a · handoff]", "See [a · handoff]"],
])("%j is shown as %j", (written, shown) => {
  expect(rewriteLegacyAgentRunTriggerDisplay(written)).toBe(shown);
});
