import { expect, test } from "vitest";
import { reconcileAgentPageSession } from "./agentAddress";

test.each([
  { what: "the address leads at first", addressed: "a", focused: "b", agreed: undefined, to: "a" },
  { what: "without one the pane does", addressed: null, focused: "b", agreed: undefined, to: "b" },
  { what: "another address", addressed: null, focused: "b", agreed: "b", to: null },
  { what: "another pane", addressed: "a", focused: null, agreed: "a", to: null },
  { what: "both have moved", addressed: "a", focused: "b", agreed: "c", to: "b" },
  { what: "both, to a new chat", addressed: "a", focused: null, agreed: "c", to: "a" },
])("$what: $to", ({ addressed, focused, agreed, to }) => {
  expect(reconcileAgentPageSession(addressed, focused, agreed)).toBe(to);
});
