import { beforeAll, expect, test } from "vitest";
import { dev, requests } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient();
// Wide enough for the buttons of a row, which stand in a menu elsewhere.
beforeAll(() => client.page.setViewportSize({ width: 1360, height: 860 }));

const main = () => client.page.getByRole("main");
const press = (name: string) => main().getByRole("button", { name, exact: true }).click();

async function openAgent(name: string, ...tabs: string[]) {
  await client.page.getByRole("link", { name: "插件", exact: true }).click();
  await main().getByRole("link", { name }).click();
  for (const tab of tabs) await main().getByRole("tab", { name: tab, exact: true }).click();
}

const section = (heading: string) =>
  main()
    .locator("section")
    .filter({ has: client.page.getByRole("heading", { name: heading }) });

async function sent(method: string, path: string) {
  return (await requests({ method, path })).map(({ body }) => body);
}

test("a failed load costs no binding, and two panels that write at once lose nothing", async () => {
  const bindings = "/v1/agents/scout/document-bindings";
  await dev({ rules: [{ method: "GET", path: bindings, status: 400, body: "<html>" }] });
  await openAgent("行研小探 Scout", "记忆");
  const documents = section("长期文档绑定");
  await documents.getByRole("alert").getByText("请求失败（HTTP 400）").waitFor();
  expect(await documents.getByRole("searchbox").count()).toBe(0);
  expect(await documents.getByText("尚未绑定长期文档").count()).toBe(0);
  await documents.getByRole("button", { name: "刷新" }).click();

  await documents.getByLabel("搜索并添加文档").fill("card");
  const add = documents.getByRole("button", { name: /^添加 Card/ });
  await add.waitFor();
  await dev({ rules: [{ method: "PUT", path: bindings, delayMs: 300 }] });
  const drafts = section("员工草稿");
  await drafts.getByRole("button", { name: "绑为长期记忆" }).first().click();
  await add.click();
  await documents.getByRole("row").nth(2).waitFor();
  await expect.poll(() => sent("PUT", bindings)).toHaveLength(2);
  const [first, second] = (await sent("PUT", bindings)) as { documentIds: string[] }[];
  expect(first?.documentIds).toHaveLength(1);
  expect(second?.documentIds).toEqual([...(first?.documentIds ?? []), "cardguidelines"]);

  // Each list shows what the other one has changed.
  await documents.getByRole("button", { name: "移除" }).first().click();
  await drafts.getByText("已绑定").filter({ visible: true }).waitFor({ state: "detached" });
  await drafts.getByRole("button", { name: "绑为长期记忆" }).first().click();
  await documents.getByRole("row").nth(2).waitFor();
  await drafts.getByRole("button", { name: "删除" }).first().click();
  await client.page.getByRole("alertdialog").getByRole("button", { name: "确认" }).click();
  await documents.getByRole("row").nth(2).waitFor({ state: "detached" });

  // The primary event goes, and the next one takes its place.
  const events = section("关联事件");
  await events.getByLabel("搜索并添加事件").fill("card");
  await events.getByRole("button", { name: /^添加/ }).first().click();
  await events.getByRole("row").nth(2).waitFor();
  await events.getByRole("button", { name: "移除" }).first().click();
  await events.getByRole("row").nth(2).waitFor({ state: "detached" });
  await expect.poll(() => events.getByRole("switch").first().isChecked()).toBe(true);
});

test("a double click answers one proposal, not also the next one unread", async () => {
  const path = "/v1/agents/scout/document-binding-requests";
  const both = ["提议一", "提议二"].map((title) => ({
    requestId: title,
    documentId: title,
    title,
  }));
  const list = (rows: object[]) => ({ method: "GET", path, status: 200, body: { requests: rows } });
  const taken = { method: "POST", path, status: 200, body: {}, times: 2 };
  await dev({ rules: [list(both), { ...list(both.slice(1)), times: 9 }, taken] });
  await openAgent("行研小探 Scout", "记忆");
  await main().getByRole("button", { name: "通过" }).first().click();
  await main().getByText("提议一").waitFor({ state: "detached" });
  const next = main().getByRole("button", { name: "通过" });
  await next.and(client.page.locator(":focus")).waitFor();
  await next.click({ force: true });
  await press("拒绝");
  await expect
    .poll(() => sent("POST", path))
    .toEqual([
      { requestId: "提议一", action: "approve" },
      { requestId: "提议二", action: "reject" },
    ]);
  await dev({ rules: [] });
});

test("an agent works on time, by hand, and as long as somebody looks its runs are followed", async () => {
  const schedules = "/api/agents/scout/schedules";
  await openAgent("行研小探 Scout", "定时");
  const existing = section("现有计划");
  await existing.getByText("每隔 20 分钟").waitFor();

  await main().getByRole("radio", { name: "每周" }).click();
  await press("三");
  await main().getByLabel("任务提示词（可选）").fill("看看招聘页");
  await press("添加计划");
  await existing.getByText("每周一、三 09:00").waitFor();
  await expect
    .poll(() => sent("POST", schedules))
    .toEqual([
      {
        cronExpression: "0 9 * * 1,3",
        taskPrompt: "看看招聘页",
        isEnabled: true,
        chatSessionId: null,
      },
    ]);

  await press("高级");
  await main().getByLabel("Cron 表达式").fill("0 9 * * someday");
  await press("添加计划");
  await main().getByText("Cron 表达式无效").waitFor();
  await main().getByLabel("Cron 表达式").fill("0 9 1 * 1");
  await press("添加计划");
  await existing.getByText("09:00, 限每月 1 号").waitFor();
  await main().locator("dl").getByText("5").waitFor();

  // What the service refuses is not shown as done.
  const failure = { status: 500, body: { error: "稍后再试" } };
  await dev({ rules: [{ method: "PUT", path: `${schedules}/*`, ...failure }] });
  const first = existing.getByRole("switch").first();
  await first.click();
  await existing.getByRole("alert").getByText("稍后再试").waitFor();
  await expect.poll(() => first.isChecked()).toBe(true);

  await main().getByRole("tab", { name: "执行历史" }).click();
  await main().getByLabel("输入（可选）").fill("看看招聘页");
  await dev({ rules: [{ method: "POST", path: "/api/agents/scout/run", ...failure }] });
  await press("立即执行");
  await main().getByText("稍后再试").last().waitFor();
  await press("立即执行");
  const run = section("执行历史").getByRole("row").nth(1);
  await run.getByText("运行中").waitFor();
  await run.getByText("已完成：看看招聘页").waitFor();

  await run.getByRole("button", { name: "上下文" }).click();
  const context = client.page.getByRole("dialog");
  await context.getByText("时间线归档（本次执行）").waitFor();
  await context.getByRole("button", { name: "关闭" }).last().click();
  const reads = { method: "GET", path: "/v1/agents/scout/runs" };
  const before = (await requests(reads)).length;
  // Longer than two loads are apart: that nothing comes can't be told earlier.
  await client.page.waitForTimeout(3500);
  expect(await requests(reads)).toHaveLength(before);
});

test("an agent gets a window on a web site, looked at beforehand, switched on and taken away", async () => {
  const embeds = "/api/admin/agent-embeds";
  await openAgent("发布管家 Release Steward", "现场");
  await press("新建网页现场");
  const dialog = client.page.getByRole("dialog");
  const pressInDialog = (name: string) => dialog.getByRole("button", { name }).click();
  await pressInDialog("创建网页现场");
  await dialog.getByRole("alert").getByText("请先填写网页现场名称。").waitFor();
  await dialog.getByLabel("名称").fill("官网售前");
  await dialog.getByLabel("允许域名").fill("\n  https://a.example\n\nhttps://b.example ");
  await pressInDialog("创建网页现场");
  await dialog.getByText("编辑网页现场").waitFor();
  await expect
    .poll(() => sent("POST", embeds))
    .toEqual([
      {
        name: "官网售前",
        agentId: "steward",
        status: "DRAFT",
        welcomeMessage: "",
        origins: ["https://a.example", "https://b.example"],
      },
    ]);

  const preview = dialog.getByRole("figure");
  await dialog.getByLabel("欢迎语").fill("想了解哪个版本？");
  await preview.getByText("想了解哪个版本？").waitFor();
  await dialog.getByLabel("主色（气泡、链接）").fill("#12");
  await pressInDialog("保存配置");
  await dialog.getByText("accentColor 须为 #RGB 或 #RRGGBB").waitFor();
  await dialog.getByLabel("主色（气泡、链接）").fill("#fc0");
  const bubble = preview.getByText("这是一条用户消息示例。");
  await expect
    .poll(() => bubble.evaluate((part) => getComputedStyle(part).backgroundColor))
    .toBe("rgb(255, 204, 0)");
  await pressInDialog("保存配置");
  await dialog.waitFor({ state: "detached" });

  const row = main().getByRole("listitem").filter({ hasText: "官网售前" });
  await row.getByRole("button", { name: "复制代码" }).click();
  await client.page.getByText("接入代码已复制。").waitFor();
  expect(await client.page.evaluate(() => navigator.clipboard.readText())).toMatch(/^<script/);
  await row.getByRole("switch").click();
  await row.getByText("已启用").waitFor();
  await row.getByRole("button", { name: "删除" }).click();
  await client.page.getByRole("alertdialog").getByRole("button", { name: "确认" }).click();
  await row.waitFor({ state: "detached" });
  const [, saved, switched] = (await sent("PUT", `${embeds}/*`)) as { theme?: object }[];
  expect(saved?.theme).toMatchObject({ accentColor: "#fc0", appearance: "light" });
  expect(switched).toEqual({ status: "ENABLED" });
  await expect.poll(() => sent("DELETE", `${embeds}/*`)).toHaveLength(1);
});

test("a late or lost answer takes away nothing that is typed, and makes nothing twice", async () => {
  const schedules = "/api/agents/scout/schedules";
  const question = client.page.getByRole("alertdialog");
  await dev({ reset: true });
  await openAgent("行研小探 Scout", "定时");
  const existing = section("现有计划");
  const edit = existing.getByRole("button", { name: "编辑", exact: true }).first();
  const prompts = existing.getByLabel("任务提示词");
  await dev({
    rules: [
      { method: "PUT", path: `${schedules}/*`, hold: "save" },
      { method: "POST", path: schedules, drop: "after" },
    ],
  });
  await edit.click();
  await prompts.fill("先看招聘页");
  // Somebody else has chosen another time meanwhile.
  const cronExpression = "45 18 * * *";
  await dev({ patch: { record: "schedule", id: "schdaily", set: { cronExpression } } });
  await press("保存修改");
  await edit.click();
  await prompts.last().fill("再看官网");
  await dev({ release: "save" });
  await existing.getByText("先看招聘页", { exact: true }).and(existing.locator("p")).waitFor();
  expect(await prompts.inputValue()).toBe("再看官网");
  await expect
    .poll(() => sent("PUT", `${schedules}/*`))
    .toEqual([{ cronExpression, taskPrompt: "先看招聘页" }]);
  await press("取消");

  await edit.click();
  await prompts.fill("写了很久");
  await dev({
    patch: [
      { record: "schedule", id: "schdaily", remove: true },
      { record: "schedule", id: "schweekly", set: { taskPrompt: "陈默改的" } },
    ],
  });
  await client.page.evaluate(() => dispatchEvent(new Event("focus")));
  await existing.getByText("陈默改的").waitFor();
  expect(await prompts.inputValue()).toBe("写了很久");
  await press("取消");

  await main().getByLabel("任务提示词（可选）").fill("只此一次");
  await press("添加计划");
  await existing.getByText("只此一次").waitFor();
  await expect.poll(() => main().getByLabel("任务提示词（可选）").inputValue()).toBe("");

  // Each load takes longer than two are apart.
  const runs = { method: "GET", path: "/v1/agents/scout/runs" };
  await main().getByRole("tab", { name: "执行历史" }).click();
  await main().getByLabel("输入（可选）").fill("慢慢来");
  await press("立即执行");
  const run = section("执行历史").getByRole("row").nth(1);
  await run.getByText("运行中").waitFor();
  await dev({ rules: [{ ...runs, delayMs: 3500, times: 9 }] });
  await run.getByText("已完成：慢慢来").waitFor({ timeout: 20_000 });
  await dev({ rules: [] });
  await main().getByLabel("输入（可选）").fill("还没说完");
  await client.page.getByRole("link", { name: "插件", exact: true }).click();
  await question.getByRole("button", { name: "确认" }).click();

  const embeds = "/api/admin/agent-embeds";
  await openAgent("发布管家 Release Steward", "现场");
  await press("新建网页现场");
  const dialog = client.page.getByRole("dialog");
  await dialog.getByLabel("名称").fill("官网售后");
  await client.page.keyboard.press("Escape");
  await question.getByRole("button", { name: "取消" }).click();
  await question.waitFor({ state: "detached" });
  await dev({ rules: [{ method: "POST", path: embeds, drop: "after" }] });
  await dialog.getByRole("button", { name: "创建网页现场" }).click();
  const editing = client.page.getByRole("dialog", { name: "编辑网页现场" });
  await expect.poll(() => editing.getByLabel("名称").inputValue()).toBe("官网售后");
  await client.page.keyboard.press("Escape");
  await editing.waitFor({ state: "detached" });
  await expect.poll(() => main().getByText("官网售后", { exact: true }).count()).toBe(1);
});

test("who may not change an agent can open all that only shows, and nothing else", async () => {
  const others = { visibilityScope: "SUBJECTS", subjects: [], createdById: "zhouhang" };
  const patch = ["scout", "steward"].map((id) => ({ record: "agent", id, set: others }));
  await dev({ reset: true, patch });

  /** What still takes a press in an open part of an agent once `text` is there, each kind once. */
  async function pressable(text: string) {
    await main().getByText(text, { exact: true }).first().waitFor();
    const controls = main()
      .getByRole("tabpanel")
      .locator("button, input, textarea, [role=switch], [role=radio], [role=checkbox]")
      .filter({ visible: true });
    const names = await controls.evaluateAll((all) =>
      all
        .filter((each) => !each.matches(":disabled, [aria-disabled=true], [data-disabled]"))
        .map((each) => each.getAttribute("aria-label") ?? each.textContent),
    );
    return [...new Set(names)];
  }
  const openTab = (name: string) => main().getByRole("tab", { name, exact: true }).click();
  async function openForeign(id: string) {
    await client.page.getByRole("link", { name: "插件", exact: true }).click();
    // The agent is loaded anew only once its page has gone.
    await main().getByRole("tabpanel").first().waitFor({ state: "detached" });
    await client.page.evaluate((agent) => {
      window.location.hash = `/plugins/experts/${agent}`;
    }, id);
  }

  await openForeign("steward");
  await openTab("技能");
  await expect
    .poll(() => pressable("已安装 2 / 4"))
    .toEqual(["连接列表（共 5 个）", "已安装 2 / 4"]);
  await openTab("记忆");
  await expect.poll(() => pressable("runbook-etl")).toEqual(["在网站上打开"]);
  await openTab("现场");
  await expect
    .poll(() => pressable("Partner portal"))
    .toEqual(["复制代码", "查看", "在网站上打开"]);
  await main().getByRole("button", { name: "查看" }).first().click();
  const dialog = client.page.getByRole("dialog");
  await expect
    .poll(() => dialog.getByLabel("允许域名").inputValue())
    .toBe("https://www.qingyu.example");
  await expect.poll(() => dialog.getByLabel("允许域名").isDisabled()).toBe(true);
  await expect.poll(() => dialog.getByRole("button", { name: "保存配置" }).isDisabled()).toBe(true);
  await client.page.keyboard.press("Escape");
  await dialog.waitFor({ state: "detached" });

  await openForeign("scout");
  await openTab("记忆");
  await main().getByText("竞品月报").waitFor();
  await expect.poll(() => pressable("competitor-scan")).toEqual(["在网站上打开", "打开"]);
  await openTab("定时");
  const frames = ["定时任务", "执行历史"];
  await expect.poll(() => pressable("每周五 17:30")).toEqual([...frames, "定时任务说明", "高级"]);
  await openTab("执行历史");
  await expect.poll(() => pressable("Webhook")).toEqual([...frames, "上下文", "查看对话"]);
});
