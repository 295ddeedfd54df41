// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter, useLocation } from "react-router";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getAgent } from "@/renderer/client/agents/agents";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { installTestHost } from "../../../dev/testing/host";
import { typeInto } from "../../../dev/testing/typing";
import { AgentForm } from "./AgentForm";
import { mapAgentFacts, mapAgentToFormInitialData } from "./agentRecord";

const host = installTestHost();
Object.assign(host.api, { setUnsavedText() {} });

const newAgent = {
  mode: "edit" as const,
  readOnly: false,
  initialData: mapAgentToFormInitialData({}),
  facts: mapAgentFacts({}),
};

const Place = () => <output>{useLocation().pathname}</output>;
const place = () => document.querySelector("output")?.textContent ?? "";

let root: ReturnType<typeof createRoot>;

beforeEach(async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  await host.signIn("linyue");
  root = createRoot(document.body.appendChild(document.createElement("div")));
  await act(async () =>
    root.render(
      <LocaleProvider>
        <MemoryRouter>
          <AgentForm agent={newAgent} roleDraftTemplateId="pm" />
          <Place />
        </MemoryRouter>
      </LocaleProvider>,
    ),
  );
});
afterEach(() => act(() => root.unmount()));

const press = (name: string) =>
  act(async () =>
    [...document.querySelectorAll<HTMLElement>("button, [role=tab]")]
      .findLast(({ textContent }) => textContent === name)
      ?.click(),
  );

function type(name: string, text: string) {
  const labels = [...document.querySelectorAll("label")];
  return typeInto(labels.find(({ textContent }) => textContent?.startsWith(name))?.control, text);
}

test("an agent without an id is made by its first save, and opened", async () => {
  expect(document.body.textContent).toContain("创建数字员工岗位");
  await press("定时");
  expect(document.body.textContent).toContain("请先保存数字员工，再配置定时任务与执行历史。");
  await type("名称", "小报");
  await type("简介", "写周报");
  await type("系统提示词", "你写周报。");
  await press("创建数字员工");
  await expect.poll(place).toMatch(/^\/plugins\/experts\/./);
  const id = place().split("/").at(-1) ?? "";
  expect(await getAgent(id)).toMatchObject({ name: "小报", purpose: "写周报" });
});
