import { expect, test } from "vitest";
import { agentSavePayload, snapshotKey, startValues, validationMessage } from "./agentFormValues";
import { mapAgentToFormInitialData } from "./agentRecord";

const values = (record: object = {}) =>
  startValues(mapAgentToFormInitialData({ id: "scout", name: "小探", ...record }));

const prompt = { label: "周报", text: "写一份周报" };

test.each([
  ["an unfinished suggestion", { suggestedPrompts: [{ label: "周报", text: " " }] }, true],
  ["a connection chosen again", { mcpConnectionIds: ["notion", "github"] }, true],
  ["a tool ticked again", { mcpToolAllowlists: { github: ["b", "a"] } }, true],
  ["a whole suggestion", { suggestedPrompts: [prompt] }, false],
  ["one tool less", { mcpToolAllowlists: { github: ["a"] } }, false],
  ["a space behind the name", { name: "小探 " }, false],
  ["a cleared avatar", { avatar: { mode: "cleared" as const } }, false],
])("%s: the same agent is %s", (_change, change, isSame) => {
  const stored = values({
    mcpConnectionIds: ["github", "notion"],
    mcpToolAllowlists: { github: ["a", "b"] },
  });
  expect(snapshotKey({ ...stored, ...change }) === snapshotKey(stored)).toBe(isSame);
});

test("an agent is sent with its defaults as missing fields, and its closed connections", () => {
  const stored = values({
    description: " 看竞品 ",
    modelEndpointId: " ",
    mcpConnectionIds: ["github", "notion", "sentry"],
    mcpToolAllowlists: { github: [], feed: ["post"] },
  });
  expect(agentSavePayload(stored, { github: ["a"], notion: ["b"], feed: [] })).toMatchObject({
    description: "看竞品",
    purpose: "看竞品",
    modelEndpointId: undefined,
    mcpToolAllowlists: { github: [], notion: ["b"] },
  });
  // Nor does one without a picture get one by itself: somebody may have removed it.
  const kept = agentSavePayload(values(), {});
  expect(kept).not.toHaveProperty("avatarDicebear");
  expect(kept.mcpToolAllowlists).toBeNull();
});

const cursorAgent = (cursorCloud: object) =>
  values({
    description: "写代码",
    systemPrompt: "先跑测试",
    toolsConfig: { executor: "cursor_cloud", cursorCloud },
  });

test("a Cursor agent is sent without the addresses of its template, and never with its old key", () => {
  const agent = cursorAgent({
    repos: [
      { url: "https://github.com/Your-Org/app" },
      { url: "https://git.qingyu.cn/app", prUrl: "x" },
    ],
    hasCursorApiKey: true,
  });
  expect(agentSavePayload(agent, {})).toMatchObject({
    modelEndpointId: undefined,
    toolsConfig: {
      executor: "cursor_cloud",
      cursorCloud: { repos: [{ url: "https://git.qingyu.cn/app" }], autoCreatePR: true },
    },
    cursorApiKey: undefined,
  });
  expect(agentSavePayload({ ...agent, cursorApiKey: " crsr_1 " }, {}).cursorApiKey).toBe("crsr_1");
});

test.each([{ repos: "none" }, { repos: [{ url: "" }] }, { model: {} }, { autoCreatePR: "yes" }])(
  "settings that Cursor can't work with begin anew: %o",
  (cursorCloud) => {
    const agent = cursorAgent({ ...cursorCloud, hasCursorApiKey: true });
    expect(agent.cursorCloud).toEqual({
      repos: [],
      autoCreatePR: true,
      modelId: "",
      hasApiKey: true,
    });
    expect(validationMessage(agent)).toBe("请至少填写一个 Git 仓库 URL");
  },
);
