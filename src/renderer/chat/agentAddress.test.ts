import { expect, test } from "vitest";
import { reconcileAgentPageSession } from "./agentAddress";

test.each([
  { now: ["a", "a"], before: ["b", "b"], kind: "none" },
  { now: ["a", "b"], before: [undefined, undefined], kind: "set-focus", sessionId: "a" },
  { now: [null, "b"], before: [undefined, undefined], kind: "navigate", sessionId: "b" },
  { now: [null, "b"], before: ["b", "b"], kind: "set-focus", sessionId: null },
  { now: ["a", null], before: ["a", "a"], kind: "navigate", sessionId: null },
  { now: ["a", "b"], before: ["c", "c"], kind: "navigate", sessionId: "b" },
  { now: ["a", null], before: ["c", "c"], kind: "set-focus", sessionId: "a" },
])("address and pane $now, after $before: $kind $sessionId", ({ now, before, ...step }) => {
  const shown = ([address, focused]: (string | null | undefined)[]) => ({ address, focused });
  expect(reconcileAgentPageSession(shown(now), shown(before))).toEqual(step);
});
