import { expect, test } from "vitest";
import type { OfficialTemplate } from "@/renderer/client/agents/agents";
import { assembleDesktopAgentEditor } from "./loadDesktopAgentEditor";

const templates = [
  { id: "t1", slug: "pm", name: "项目经理" },
  { id: "t2", slug: "t1", name: "客服" },
] as OfficialTemplate[];

const assemble = (id: string, agent: Record<string, unknown> | null) =>
  assembleDesktopAgentEditor({ id, agent, isViewing: false, templates });

test.each([
  ["t1", null, "项目经理"],
  ["pm", null, "项目经理"],
  ["gone", null, undefined],
  ["gone", { id: "own", kind: "OFFICIAL_TEMPLATE", name: "译者" }, "译者"],
])("the address %s with the record %o leads to the template %s", (id, record, name) => {
  expect(assemble(id, record)).toMatchObject(
    name ? { mode: "template", template: { name } } : { mode: "not_found" },
  );
});

test.each([
  [{ name: "默认助手" }, true],
  [{ name: "默认助手", isDefaultChatAgent: false }, false],
  [{ slug: "default-assistant-qingyu", isDefaultChatAgent: false }, true],
])("%o is the assistant of every new chat: %s", (record, isDefaultChatAgent) => {
  expect(assemble("a1", { id: "a1", ...record })).toMatchObject({ facts: { isDefaultChatAgent } });
});

test("an agent opens with all its connections, also those that others alone see", () => {
  const record = {
    id: "a1",
    name: "小探（本组织）",
    mcpConnectionIds: ["github", "theirs"],
    mcpToolAllowlists: { theirs: ["x"], gone: ["y"] },
    visibilityAudit: { usableByViewer: false },
    schedules: [{}, {}],
  };
  expect(assemble("a1", record)).toMatchObject({
    mode: "edit",
    initialData: {
      name: "小探",
      mcpConnectionIds: ["github", "theirs"],
      mcpToolAllowlists: { theirs: ["x"] },
    },
    facts: { canOperateByUsage: false, scheduleCount: 2 },
  });
});
