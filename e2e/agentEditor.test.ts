import { expect, test } from "vitest";
import { dev, requests } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient();

const screen = () => client.page.getByRole("main");
const press = (name: string) => screen().getByRole("button", { name, exact: true }).click();
const openTab = (name: string) => screen().getByRole("tab", { name, exact: true }).click();
const save = () => screen().getByRole("button", { name: /^保存/ }).first();
const address = () => new URL(client.page.url()).hash;

async function openAgent(name: string) {
  await client.page.getByRole("link", { name: "插件", exact: true }).click();
  await screen().getByRole("link", { name }).click();
  await screen().getByRole("heading", { name }).waitFor();
}

async function savedBody(agentId: string) {
  await screen().getByRole("heading", { name: "插件" }).waitFor();
  return (await requests({ method: "PUT", path: `/api/agents/${agentId}` })).at(-1)?.body;
}

test("what is changed back by hand is no change, and a change is saved with all that belongs to it", async () => {
  await openAgent("发布管家 Release Steward");
  const description = screen().getByLabel("简介");
  const stored = await description.inputValue();
  await expect.poll(() => save().isDisabled()).toBe(true);

  await description.fill("盯着发布清单");
  await press("添加");
  await screen().getByPlaceholder("按钮文案").fill("还差什么");
  await screen().getByRole("button", { name: "保存修改" }).waitFor();
  await description.fill(stored);
  await screen().getByRole("button", { name: "保存", exact: true }).waitFor();
  await expect.poll(() => save().isDisabled()).toBe(true);
  await screen().getByRole("link", { name: "返回插件" }).click();
  await client.page.getByRole("alertdialog").getByRole("button", { name: "取消" }).click();

  await screen().getByPlaceholder("填入输入框的完整问题").fill("这次发布还差什么？");
  await description.fill(" 盯着发布清单 ");
  await screen().getByLabel("系统提示词").fill("");
  await save().click();
  await client.page.getByText("请输入系统提示词").waitFor();
  await screen().getByLabel("系统提示词").fill("以手册为准。");
  // Whoever ends a line with Enter is not done yet.
  await description.press("Enter");
  // Somebody else is at work on the agent too.
  await dev({ patch: { record: "agent", id: "steward", set: { scopedToolAccess: true } } });
  await save().click();
  expect(await savedBody("steward")).toEqual({
    name: "发布管家 Release Steward",
    slug: "steward",
    description: "盯着发布清单",
    purpose: "核对发布条件，起草更新说明，在发布日跟踪指标。",
    welcomeMessage: null,
    suggestedPrompts: [{ label: "还差什么", text: "这次发布还差什么？" }],
    systemPrompt: "以手册为准。",
    modelEndpointId: "sonnet",
    mcpConnectionIds: [],
    mcpToolAllowlists: null,
    isEnabled: true,
    scopedToolAccess: true,
    visibilityScope: "ORG",
    subjectUserIds: [],
    subjectAgentIds: [],
  });
  expect(await requests({ method: "PUT" })).toHaveLength(1);
});

test("an agent gets the tools of today, narrowed by hand, and none that come later", async () => {
  const openConnections = async () => {
    await openAgent("发布管家 Release Steward");
    await openTab("技能");
    await screen()
      .getByRole("button", { name: /连接列表/ })
      .click();
  };
  const tool = (name: string) => screen().getByRole("checkbox", { name });
  await openConnections();
  // The answer of the connection is late, and the agent is saved before.
  await dev({ rules: [{ path: "/api/admin/mcp-connections/*", hold: "probe" }] });
  await screen().getByRole("switch", { name: "授权 GitHub" }).click();
  await save().click();
  // What is typed from now on is no part of the save, and stays.
  await openTab("人设");
  const prompt = screen().getByLabel("系统提示词");
  const stored = await prompt.inputValue();
  await prompt.fill("");
  await dev({ release: "probe", rules: [] });
  await expect.poll(() => save().isEnabled()).toBe(true);
  await prompt.fill(stored);
  await screen().getByRole("button", { name: "保存", exact: true }).waitFor();
  await openTab("技能");
  await screen().getByText("授权后可调用这些系统，保存时生效。").waitFor();
  await screen().getByRole("link", { name: "返回插件" }).click();
  const names = [
    "search_repositories",
    "list_pull_requests",
    "get_file_contents",
    "create_issue",
    "list_releases",
  ];
  expect(await savedBody("steward")).toMatchObject({
    systemPrompt: stored,
    mcpToolAllowlists: { github: names },
  });

  await openConnections();
  await press("工具名单");
  await screen().getByText("已选 5 / 6").waitFor();
  await expect.poll(() => tool("merge_pull_request 新增").isChecked()).toBe(false);
  await tool("create_issue").click();
  await screen().getByText("已选 4 / 6").waitFor();
  await save().click();
  expect(await savedBody("steward")).toMatchObject({
    mcpToolAllowlists: { github: names.filter((name) => name !== "create_issue") },
  });

  // Tools that were seen once are enough, also when a later look at them fails.
  const open = { record: "agent", id: "steward", set: { mcpToolAllowlists: null } };
  await dev({ patch: open });
  await openConnections();
  await press("工具名单");
  await screen().getByText("保存后远端新增不再自动开放").waitFor();
  await dev({ rules: [{ path: "/api/admin/mcp-connections/*", status: 502 }] });
  await screen().getByRole("button", { name: "检测" }).first().click();
  await screen().getByText("连通失败").first().waitFor();
  await openTab("安全");
  await screen().getByRole("switch", { name: "受限身份" }).click();
  await save().click();
  expect(await savedBody("steward")).toMatchObject({
    mcpToolAllowlists: { github: [...names, "merge_pull_request"] },
  });
});

test("unsaved text is asked for once before a chat is begun, and a refused save keeps it", async () => {
  const { page } = client;
  await openAgent("行研小探 Scout");
  await screen().getByLabel("简介").fill("只看三家竞品");
  const refusal = { status: 400, body: { error: "名称已被使用" } };
  await dev({ rules: [{ method: "PUT", path: "/api/agents/*", ...refusal }] });
  await save().click();
  await screen().getByRole("alert").getByText("名称已被使用").waitFor();
  expect(await screen().getByLabel("简介").inputValue()).toBe("只看三家竞品");

  const question = page.getByRole("alertdialog", { name: "有未保存的修改" });
  await press("开始对话");
  await question.getByRole("button", { name: "取消" }).click();
  expect(await requests({ path: "/api/agents/*/chat-sessions" })).toHaveLength(0);
  await press("开始对话");
  await question.getByRole("button", { name: "确认" }).click();
  await expect.poll(address).toMatch(/^#\/agent\/.+/);
  await question.waitFor({ state: "detached" });
});

test("a save counts when only its answer is lost, and can be made again when nobody knows", async () => {
  await openAgent("行研小探 Scout");
  await screen().getByLabel("简介").fill("只看三家竞品");
  const lost = { method: "PUT", path: "/api/agents/*", drop: "after" };
  await dev({ rules: [{ ...lost, times: 2 }] });
  await save().click();
  await screen().getByRole("alert").getByText("可能已经完成").waitFor();
  await dev({ rules: [lost] });
  await save().click();
  expect(await savedBody("scout")).toMatchObject({ description: "只看三家竞品" });
});

test("who is outside an agent's circle reads everything and changes nothing", async () => {
  const { page } = client;
  await page.evaluate(() => {
    location.hash = "#/plugins/experts/reviewer";
  });
  await screen().getByText("你不在该数字员工的使用范围内").waitFor();
  await expect.poll(() => save().isDisabled()).toBe(true);
  expect(await screen().getByRole("button", { name: "开始对话" }).count()).toBe(0);
  const since = String((await requests()).at(-1)?.n);

  for (const tab of ["人设", "技能", "安全"]) {
    await openTab(tab);
    if (tab === "技能") {
      await screen()
        .getByRole("button", { name: /连接列表/ })
        .press("Enter");
      await screen().getByRole("button", { name: "工具名单" }).press("Enter");
      await screen().getByText("search_repositories").waitFor();
    }
    const controls = screen()
      .getByRole("tabpanel")
      .locator("input:visible, textarea, [role=switch], [role=checkbox], [role=radio]");
    for (const control of await controls.all()) {
      const isSearch = (await control.getAttribute("placeholder")) === "按名称搜索";
      expect(await control.isDisabled()).toBe(!isSearch);
    }
  }
  expect(await requests({ method: "PUT", since })).toHaveLength(0);
});

test("who only reads in the organisation talks to its agents, and changes none", async () => {
  const role = (name: string) =>
    dev({ patch: { record: "membership", id: "qingyulinyue", set: { role: name } } });
  await role("VIEWER");
  await openAgent("行研小探 Scout");
  await screen().getByText("只有查看权限").waitFor();
  expect(await screen().getByLabel("系统提示词").isDisabled()).toBe(true);
  expect(await screen().getByRole("button", { name: "开始对话" }).isEnabled()).toBe(true);
  await role("OWNER");
});

test("a template is made an agent of the organisation, which can be deleted again", async () => {
  const { page } = client;
  await page.evaluate(() => {
    location.hash = "#/plugins/experts/tplpm";
  });
  await press("初始化");
  await page.getByRole("alertdialog").getByRole("button", { name: "确认" }).click();
  await screen().getByRole("heading", { name: "项目经理" }).waitFor();
  await expect.poll(address).not.toContain("tplpm");

  await screen().getByLabel("简介").fill("改了也不要紧");
  await openTab("定时");
  await screen().getByLabel("任务提示词（可选）").fill("这也不要紧");
  await openTab("安全");
  await press("删除");
  const deletion = page.getByRole("alertdialog", { name: "删除「项目经理」？" });
  const refusal = { times: 1, status: 500, body: { error: "稍后再试" } };
  await dev({ rules: [{ method: "DELETE", path: "/api/agents/*", ...refusal }] });
  await deletion.getByRole("button", { name: "删除" }).click();
  await deletion.getByRole("alert").getByText("稍后再试").waitFor();
  // The agent is deleted, but nobody hears of it.
  await dev({ rules: [{ method: "DELETE", path: "/api/agents/*", drop: "after" }] });
  await deletion.getByRole("button", { name: "删除" }).click();
  await screen().getByRole("heading", { name: "插件" }).waitFor();
  await screen().getByRole("link", { name: "默认助手" }).waitFor();
  await expect.poll(() => screen().getByRole("link", { name: "项目经理" }).count()).toBe(0);
});

test("what an agent can be given, or be made from, is asked for again when it has not come", async () => {
  // A sick service, with 503, would be asked again without a press.
  const failure = { method: "GET", status: 400, body: { error: "稍后再试" } };
  const tryAgain = () => screen().getByRole("alert").getByRole("button", { name: "刷新" }).click();
  await openAgent("行研小探 Scout");
  await dev({ rules: [{ path: "/v1/mcp-connections/me", ...failure }] });
  await openTab("技能");
  await tryAgain();
  await screen()
    .getByRole("button", { name: /连接列表/ })
    .waitFor();

  await dev({ rules: [{ path: "/api/agents/official-templates", ...failure }] });
  await client.page.evaluate(() => {
    location.hash = "#/plugins/experts/tplpm";
  });
  await tryAgain();
  await screen().getByRole("button", { name: "初始化" }).waitFor();
});

test("a Cursor agent gets a key, which is tried once typing rests, and a repository that the key opens", async () => {
  const { page } = client;
  const toolsConfig = { executor: "cursor_cloud", cursorCloud: { repos: [] } };
  await dev({ patch: { record: "agent", id: "clouddev", set: { toolsConfig } } });
  const tried = () => requests({ path: "/api/cursor/models" });
  await openAgent("云端工程师");
  await screen().getByRole("alert").getByText("请先填写 Cursor API Key").waitFor();
  const before = (await tried()).length;

  await openTab("技能");
  await screen().getByLabel("Cursor API Key").click();
  await page.keyboard.type("crsr_hush", { delay: 20 });
  await press("从 Cursor 已连接仓库选择");
  await press("https://github.com/qingyu-example/tide");
  await openTab("人设");
  await screen().getByRole("combobox", { name: "Cursor 云端模型" }).click();
  await page.getByRole("option", { name: /Claude Sonnet/ }).click();
  expect(await tried()).toHaveLength(before + 1);
  await save().click();
  expect(await savedBody("clouddev")).toMatchObject({
    toolsConfig: {
      executor: "cursor_cloud",
      cursorCloud: {
        repos: [{ url: "https://github.com/qingyu-example/tide" }],
        autoCreatePR: true,
        model: { id: "claude-sonnet" },
      },
    },
    cursorApiKey: "crsr_hush",
  });
});

test("an agent whose form can't be drawn can still be renamed", async () => {
  await dev({ patch: { record: "agent", id: "scout", set: { suggestedPrompts: [] } } });
  await openAgent("行研小探 Scout");
  await openTab("人设");
  // React fails where something else has changed what it has drawn.
  await screen()
    .getByText("暂无自定义建议。")
    .evaluate((drawn) => drawn.remove());
  await press("添加");
  await screen().getByRole("group", { name: "MCP 连接" }).waitFor();
  await screen().getByLabel("名称").fill("小探");
  await press("保存");
  await client.page.getByText("已保存", { exact: true }).waitFor();
  await screen().getByRole("link", { name: "返回插件" }).click();
  await screen().getByRole("link", { name: "小探" }).waitFor();
});

test("two changes to one agent at once both stand, and so does what others have written", async () => {
  const connections = "/api/agents/steward/mcp-connections";
  await client.page.evaluate(() => {
    location.hash = "#/plugins/connections/notion";
  });
  for (const role of ["tab", "button"] as const) {
    await screen()
      .getByRole(role, { name: /数字员工/ })
      .click();
  }
  await dev({ rules: [{ method: "PUT", path: connections, hold: "connection" }] });
  await screen()
    .getByRole("checkbox", { name: /发布管家/ })
    .click();
  await expect.poll(() => requests({ method: "PUT", path: connections })).toHaveLength(1);

  await openAgent("发布管家 Release Steward");
  await screen().getByLabel("简介").fill("盯着发布");
  // A row that is still empty is no change.
  await press("添加");
  const theirs = {
    systemPrompt: "陈默的提示词",
    suggestedPrompts: [{ label: "陈默的建议", text: "这次发布还差什么？" }],
  };
  await dev({ patch: { record: "agent", id: "steward", set: theirs } });
  await save().click();
  await dev({ release: "connection" });
  expect(await savedBody("steward")).toMatchObject({
    description: "盯着发布",
    ...theirs,
    mcpConnectionIds: expect.arrayContaining(["notion"]),
  });
});

test("a save that is still under way when the organisation changes is not sent to the next one", async () => {
  await openAgent("发布管家 Release Steward");
  await openTab("技能");
  await screen()
    .getByRole("button", { name: /连接列表/ })
    .click();
  await dev({ rules: [{ path: "/api/admin/mcp-connections/*", hold: "probe" }] });
  await screen().getByRole("switch", { name: "授权 Sentry" }).click();
  const since = String((await requests()).at(-1)?.n);
  await save().click();
  await client.page.getByRole("complementary").getByRole("button", { name: "林悦" }).click();
  await client.page.getByRole("menuitemradio", { name: "Harbor" }).click();
  await client.page.getByRole("alertdialog").getByRole("button", { name: "确认" }).click();
  await client.page.getByRole("menu").waitFor({ state: "detached" });
  await dev({ release: "probe", rules: [] });
  // A further way through the service takes as long as the save would.
  await client.page.getByRole("link", { name: "同事圈", exact: true }).click();
  await expect.poll(() => requests({ path: "/v1/events/feed-page", since })).not.toHaveLength(0);
  expect(await requests({ method: "PUT", since })).toHaveLength(0);
});
