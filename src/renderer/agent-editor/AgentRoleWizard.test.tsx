// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createAgentRoleDraft } from "@/renderer/client/agents/roleDrafts";
import { typeInto } from "../../../dev/testing/typing";
import { AgentRoleWizard } from "./AgentRoleWizard";

vi.mock("@/renderer/client/agents/roleDrafts", () => ({
  createAgentRoleDraft: vi.fn(async () => ({ confirmationToken: "once-only" })),
}));

let root: ReturnType<typeof createRoot>;

beforeEach(async () => {
  root = createRoot(document.body.appendChild(document.createElement("div")));
  await act(() => root.render(<AgentRoleWizard templateId="pm" />));
});
afterEach(() => act(() => root.unmount()));

const type = (placeholder: string, text: string) =>
  typeInto(document.querySelector(`[placeholder^="${placeholder}"]`), text);

const button = () => document.querySelector<HTMLButtonElement>("button[type=submit]");

test("a post with projects of its own and no schedule needs no approval", async () => {
  expect([...document.querySelectorAll("li")].map((line) => line.textContent)).toEqual([
    "0 个服务项目",
    "0 个已批准 Skill",
    "0 个 MCP 连接",
    "交付渠道：site_chat",
  ]);
  expect(button()?.textContent).toBe("提交审批");
  await type("例如", "每周汇总进展");
  await type("可选", " aurora ,, beacon,");
  expect(button()?.textContent).toBe("保存岗位草稿");

  await act(async () => button()?.click());
  expect(createAgentRoleDraft).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      purpose: "每周汇总进展",
      templateId: "pm",
      projectIds: ["aurora", "beacon"],
      schedule: undefined,
    }),
  );
  expect(document.querySelector("[role=status] input")).toHaveProperty("value", "once-only");
});
