import { expect, test } from "vitest";
import { extractCursorCloudHandoff } from "./cursorCloud";
import type { StructuredCardPart } from "./structuredCards";

function card(kind: "status" | "result", payload: object): StructuredCardPart {
  const data = { cardType: `zavik-cursor-cloud-${kind}`, uniqueKey: kind, payload };
  return { type: "data-zavik-structured-card", id: kind, data };
}

const status = card("status", { status: "running", label: "", agentId: " s1 " });
const result = (agentId: string) =>
  card("result", {
    status: "finished",
    agentId,
    runId: "",
    git: { branches: [{ branch: " " }, { branch: "fix/a" }] },
  });

test.each([
  ["its result", [result("r1"), status], "r1", "https://cursor.com/agents/r1?branch=fix%2Fa"],
  ["its status", [status, result(" ")], "s1", "https://cursor.com/agents/s1?branch=fix%2Fa"],
  ["its status alone", [status], "s1", "https://cursor.com/agents/s1"],
  ["nothing", [result("")], undefined, undefined],
])("a Cursor agent is found by %s", (_, parts, agentId, url) => {
  const handoff = extractCursorCloudHandoff(parts);
  expect([handoff?.agentId, handoff?.url]).toEqual([agentId, url]);
});
