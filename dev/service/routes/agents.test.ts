/*
 * Checks the agent routes through a client, and the cron calculation by calling it directly. The
 * client sends to the web and the runtime routes, and some tests change through one and read
 * through the other. Data is reset before each test, so a saved key or an added skill doesn't
 * reach the next one.
 */
import { beforeEach, expect, test } from "vitest";
import { nextTimeOf } from "../cron";
import { clientOf, setSwitches } from "../testClient";

const linyue = clientOf("linyue");

beforeEach(() => setSwitches({ reset: true }));

test("saving an agent: missing fields keep their value, null clears, the key is never returned", async () => {
  const save = (body: object) =>
    linyue.web("PUT /api/agents/clouddev", { name: "云端工程师", description: "", ...body });
  const read = async () => (await linyue.web("GET /api/agents/clouddev")).body.agent;
  await save({ cursorApiKey: "key_1234", modelEndpointId: "sonnet" });
  const saved = await read();
  expect(saved).toMatchObject({ slug: "clouddev", modelEndpoint: { name: "Claude Sonnet" } });
  expect(saved.toolsConfig.cursorCloud).toMatchObject({ hasCursorApiKey: true });
  // Searches the whole reply as text, so the key would be noticed in whichever field it turned up.
  expect(JSON.stringify(saved)).not.toContain("key_1234");

  // The endpoint is left out here and the key is null: the first goes back to null because it is
  // absent, the second clears the flag.
  await save({ cursorApiKey: null, avatarDicebear: { style: "bottts", seed: "x" } });
  const cleared = await read();
  expect(cleared.modelEndpointId).toBeNull();
  expect(cleared.toolsConfig.cursorCloud.hasCursorApiKey).toBe(false);
  expect(cleared.avatarUrl).not.toBe(saved.avatarUrl);
});

test("limits and refusals that the editor shows", async () => {
  const bind = await linyue.runtime("PUT /v1/agents/steward/document-bindings", {
    documentIds: ["handbook", "travel", "retention", "seonotes", "shortcutmap", "runbooketl"],
  });
  expect(bind).toEqual({ status: 400, body: { error: "最多绑定 5 篇文档" } });
  // The default assistant can be found but not deleted, hence 409 and not 404.
  expect((await linyue.web("DELETE /api/agents/assistant")).status).toBe(409);
  expect((await linyue.web("GET /api/agents/tplpm")).status).toBe(404);
  expect((await linyue.web("GET /api/agents/scout/document-bindings")).status).toBe(404);
  const skills = { slugs: ["release-notes", "data-chart"] };
  // The list is refused as a whole if one slug has no pack in the organisation.
  expect((await linyue.runtime("PUT /v1/agents/scout/skills", skills)).status).toBe(404);
});

test("a skill is one thing in the agent's list, in its packs and in the organisation", async () => {
  await linyue.web("POST /api/agents/scout/skill-packs/builtins", { skillSlug: "meeting-minutes" });
  const skills = async () => (await linyue.runtime("GET /v1/agents/scout/skills")).body.slugs;
  expect(await skills()).toEqual(["meeting-minutes"]);
  // Removing the skill from the organisation must also take it out of the agent's list.
  await linyue.runtime("DELETE /v1/org/skills/meeting-minutes");
  expect(await skills()).toEqual([]);
});

test("cron expressions name their next time in Shanghai", () => {
  // A Wednesday, 18:30 in Shanghai.
  const now = Date.parse("2025-03-05T10:30:00.000Z");
  // Shanghai is eight hours ahead of UTC, so 09:00 there is 01:00Z. In "0 0 1 * 0" both day fields
  // are set and either may match: Sunday 9 March comes before 1 April, and its midnight is 16:00Z
  // on the 8th. The null cases are a minute out of range, a missing field, a letter and a reversed
  // range.
  const cases: [string, string | null][] = [
    ["0 9 * * *", "2025-03-06T01:00:00.000Z"],
    ["*/20 8-18 * * 1-5", "2025-03-05T10:40:00.000Z"],
    ["30 17 * * 5", "2025-03-07T09:30:00.000Z"],
    ["0 0 1 * 0", "2025-03-08T16:00:00.000Z"],
    ["0 0 1,15 * *", "2025-03-14T16:00:00.000Z"],
    ["61 * * * *", null],
    ["0 9 * *", null],
    ["a 9 * * *", null],
    ["5-1 * * * *", null],
  ];
  for (const [expression, next] of cases) {
    // Comparing pairs puts the expression into the message when a case fails.
    expect([expression, nextTimeOf(expression, now)]).toEqual([expression, next]);
  }
});
