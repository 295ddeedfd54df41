// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { WorksiteSection } from "./WorksiteSection";
import type { AgentWorksite, WorksiteCalls } from "./worksites";

const alerts = { id: "ep1", name: "告警", platform: "sentry", mode: "inbound" };
const worksite: AgentWorksite = {
  id: "ws1",
  name: "值班",
  slug: "on-call",
  status: "ACTIVE",
  responseMode: "SILENT_INGEST",
  channelFlow: "INBOUND",
  policyConfig: { debugOnly: true, ignoreKeywords: ["test"] },
  endpoint: alerts,
};
const calls = {
  list: async () => [worksite],
  listEndpoints: async () => [],
  create: vi.fn(async () => {}),
  update: vi.fn(async () => {}),
  remove: vi.fn(async () => {}),
  setActive: vi.fn(async () => {
    throw new Error("连接资源已停用");
  }),
} satisfies WorksiteCalls;

let root: ReturnType<typeof createRoot>;

beforeEach(async () => {
  root = createRoot(document.body.appendChild(document.createElement("div")));
  const section = <WorksiteSection agentId="scout" readOnly={false} calls={calls} />;
  await act(async () =>
    root.render(
      <LocaleProvider>
        <MemoryRouter>{section}</MemoryRouter>
      </LocaleProvider>,
    ),
  );
});
afterEach(() => act(() => root.unmount()));

const press = (name: string) =>
  act(async () => {
    const buttons = [...document.querySelectorAll<HTMLElement>("button, [role=switch]")];
    const button = buttons.findLast(
      (each) => each.textContent === name || each.getAttribute("aria-label") === name,
    );
    if (!button) throw new Error(`There is no "${name}"`);
    button.click();
  });

test("a saved worksite keeps what the form doesn't show of its policy", async () => {
  await press("编辑");
  await press("保存");
  expect(calls.update).toHaveBeenCalledExactlyOnceWith("ws1", {
    name: "值班",
    slug: "on-call",
    responseMode: "SILENT_INGEST",
    channelFlow: "INBOUND",
    policyConfig: {
      autoRun: true,
      debugOnly: true,
      debounceWindowSeconds: 300,
      ignoreKeywords: ["test"],
    },
  });
});

test("what is refused or not complete is said and not done", async () => {
  await press("值班 启用状态");
  expect(document.querySelector("[role=alert]")?.textContent).toBe("连接资源已停用");
  await press("新建工作现场");
  await press("创建");
  expect(document.querySelector("[role=dialog] [role=alert]")?.textContent).toBe(
    "请选择连接资源并填写工作现场名称",
  );
  expect(calls.create).not.toHaveBeenCalled();
});
