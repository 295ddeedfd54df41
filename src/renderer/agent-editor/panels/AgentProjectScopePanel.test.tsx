// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { AgentProjectScopePanel } from "./AgentProjectScopePanel";

const service = vi.hoisted(() => ({
  scope: ["beacon", "archived"],
  scopeAgentToProject: vi.fn(),
}));

vi.mock("@/renderer/client/agents/agents", () => ({
  getRuntimeAgentProjectScope: async () => service.scope,
  scopeAgentToProject: service.scopeAgentToProject,
}));
vi.mock("@/renderer/client/projects", () => ({
  listRuntimeProjects: async () => ({
    ok: true,
    projects: [
      { id: "aurora", name: "极光", slug: "aurora" },
      { id: "beacon", name: "灯塔", slug: "beacon" },
      { id: "archived", name: "旧项目", slug: "old", isArchived: true },
    ],
  }),
}));

let root: ReturnType<typeof createRoot>;

beforeEach(async () => {
  root = createRoot(document.body.appendChild(document.createElement("div")));
  await act(async () =>
    root.render(
      <LocaleProvider>
        <AgentProjectScopePanel agentId="scout" readOnly={false} />
      </LocaleProvider>,
    ),
  );
});
afterEach(() => act(() => root.unmount()));

const press = (element: HTMLElement | null) => act(async () => element?.click());
const chips = () => [...document.querySelectorAll("li")].map((chip) => chip.textContent);

test("a project goes at once, and comes back when the service refuses", async () => {
  expect(document.querySelector("button")?.textContent).toBe("已选择 2 个项目");
  expect(chips()).toEqual(["灯塔"]);

  let refuse = (_reason: Error) => {};
  service.scopeAgentToProject.mockReturnValueOnce(
    new Promise((_, reject) => {
      refuse = reject;
    }),
  );
  await press(document.querySelector("[aria-label='移除 灯塔']"));
  expect(chips()).toEqual([]);
  await act(async () => refuse(new Error("offline")));
  expect(chips()).toEqual(["灯塔"]);
  expect(document.querySelector("[role=alert]")?.textContent).toMatch(/^网络错误/);
  const change = { projectId: "beacon", searched: false };
  expect(service.scopeAgentToProject.mock.lastCall).toEqual(["scout", change]);
});
