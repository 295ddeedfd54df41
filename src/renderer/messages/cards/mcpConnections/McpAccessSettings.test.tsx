// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import type { McpAccess } from "@/renderer/client/chats/confirmations";
import { openQuestions } from "@/renderer/kit/questions";
import { McpAccessSettings } from "./McpAccessSettings";

const access: McpAccess = {
  visibilityScope: "SELF",
  discoverability: "PRIVATE",
  credentialMode: "SHARED",
  allowUnattended: true,
  subjectUserIds: ["suqing"],
  subjectAgentIds: [],
};

test("access grows only when the user has confirmed it", async () => {
  const changed = vi.fn();
  const root = createRoot(document.body);
  const agents = [{ id: "scout", label: "Scout" }];
  await act(async () =>
    root.render(<McpAccessSettings value={access} users={[]} agents={agents} onChange={changed} />),
  );
  const press = (text: string) =>
    act(async () => {
      const controls = [...document.querySelectorAll<HTMLElement>("[role=radio], button, label")];
      controls.find(({ textContent }) => textContent === text)?.click();
    });
  const answer = (given: string | null) =>
    act(async () => {
      openQuestions.get()[0]?.answer(given);
      openQuestions.set([]);
    });

  await press("全组织");
  await answer(null);
  expect(changed).not.toHaveBeenCalled();
  await press("全组织");
  await answer("");
  expect(changed).toHaveBeenLastCalledWith({ ...access, visibilityScope: "ORG" });

  await press("指定主体");
  expect(changed).toHaveBeenLastCalledWith({ ...access, visibilityScope: "SUBJECTS" });
  await press("授权数字员工");
  await press("Scout");
  const chosen = { ...access, subjectUserIds: [], subjectAgentIds: ["scout"] };
  expect(changed).toHaveBeenLastCalledWith(chosen);
  await act(async () => root.unmount());
});
