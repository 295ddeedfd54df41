import { expect, test } from "vitest";
import { requests } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient();

test("what a screen fetches from the web application reaches the service as the user's", async () => {
  const reply = await client.page.evaluate(async () => {
    const bindings = await fetch("/api/agents/steward/document-bindings?limit=5");
    const session = await fetch("/api/auth/session").catch(() => "not sent");
    return { status: bindings.status, bindings: await bindings.json(), session };
  });
  expect(reply).toMatchObject({ status: 200, bindings: { maxBindings: 5 }, session: "not sent" });

  const [sent] = await requests({ path: "*/document-bindings" });
  expect(sent).toMatchObject({
    base: "R",
    path: "/v1/agents/steward/document-bindings",
    query: { limit: "5" },
    headers: { "x-organization-id": "qingyu" },
  });
  expect(await requests({ path: "/api/auth/session" })).toEqual([]);
});
