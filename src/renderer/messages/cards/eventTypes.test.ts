import { expect, test } from "vitest";
import { getPlatformEventTypeTemplate, PLATFORM_EVENT_TYPE_TEMPLATES } from "./eventTypes";

test("a type is found by its slug, with what it tells agents", () => {
  const slugs = PLATFORM_EVENT_TYPE_TEMPLATES.filter(({ protocolDoc }) => protocolDoc);
  expect(slugs).toHaveLength(7);
  expect(getPlatformEventTypeTemplate("task")?.protocolDoc).toContain("# Task · 任务");
  expect(getPlatformEventTypeTemplate("Task")).toBeUndefined();
  expect(getPlatformEventTypeTemplate("documentation")).toMatchObject({
    name: "文档（遗留）",
    isEnabled: false,
  });
});
