import { expect, test } from "vitest";
import { buildDeterministicBatchSeeds, suggestSeedFromName } from "./avatarSeeds";

test("seeds come from names and stay within their length", () => {
  expect(["张三 Bot!", " …", "Émile  42"].map(suggestSeedFromName)).toEqual([
    "张三-bot",
    "agent",
    "émile-42",
  ]);
  const seeds = buildDeterministicBatchSeeds("x".repeat(70), 4096);
  expect([seeds[0], seeds[4095]]).toEqual([`${"x".repeat(60)}-001`, `${"x".repeat(59)}-1000`]);
});
