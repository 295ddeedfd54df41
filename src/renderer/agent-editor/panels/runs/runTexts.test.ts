import { expect, test } from "vitest";
import type { AgentRun } from "@/renderer/client/agents/agentRuns";
import { runResult, runTimes, shortenId } from "./runTexts";

const run: AgentRun = {
  id: "run01",
  status: "success",
  trigger: "cron",
  startedAt: null,
  completedAt: null,
  output: null,
  error: null,
  chatSessionId: null,
};
const now = Date.parse("2026-03-05T06:00:00Z");
const at = (seconds: number) => new Date(now - seconds * 1000).toISOString();

test.each([
  [{ startedAt: at(600), completedAt: at(527.4) }, "10分钟前 · 73s"],
  [{ startedAt: at(600) }, "10分钟前"],
  [{ completedAt: at(600) }, "10分钟前 · 0s"],
  [{}, "刚刚"],
])("a run with %o began %s", (times, label) => {
  expect(runTimes({ ...run, ...times }, "zh", now).label).toBe(label);
});

test("an error goes before the output, and a long result is cut", () => {
  expect(runResult({ ...run, error: " 403 ", output: "ok" })).toMatchObject({
    text: "403",
    isError: true,
  });
  expect(runResult({ ...run, error: "  ", output: "ok" })).toMatchObject({
    text: "ok",
    isError: false,
  });
  expect(runResult(run).snippet).toBe("—");
  expect(runResult({ ...run, output: "a".repeat(80) }).snippet).toHaveLength(80);
  expect(runResult({ ...run, output: "a".repeat(81) }).snippet).toBe(`${"a".repeat(80)}…`);
});

test("an id is shown whole as long as cutting it would save nothing", () => {
  expect(shortenId("12345678901234567")).toBe("12345678901234567");
  expect(shortenId("123456789012345678")).toBe("1234567890…345678");
});
