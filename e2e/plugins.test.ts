import { chmodSync, mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { addressOpenedBy, type Client, dev, requests, signIn, startClient } from "./client";

let client: Client;

/** Plays npm, which brings WeCom's program, and that program, to which nobody has signed in. */
function playNpm() {
  const folder = mkdtempSync(join(tmpdir(), "programs-"));
  const wecom = join(folder, "wecom-cli");
  const program = '#!/bin/sh\n[ "$1" = --version ] && echo 1.2.0 || echo unauthorized\n';
  const install = `#!/bin/sh\nprintf '%s' '${program}' > '${wecom}'\nchmod +x '${wecom}'\n`;
  writeFileSync(join(folder, "npm"), install);
  chmodSync(join(folder, "npm"), 0o755);
  return folder;
}

beforeAll(async () => {
  client = await startClient({ env: { PATH: playNpm() + delimiter + process.env.PATH } });
  await signIn(client);
  await client.page.getByRole("link", { name: "插件" }).click();
});
afterAll(() => client?.close());

const screen = () => client.page.getByRole("main");
const tile = (name: string) => screen().getByRole("listitem").filter({ hasText: name });
const press = (name: string) => screen().getByRole("button", { name, exact: true }).click();
const open = (section: string) =>
  screen().getByRole("link", { name: section, exact: true }).click();

async function openAgents() {
  for (const role of ["tab", "button"] as const) {
    await screen()
      .getByRole(role, { name: /数字员工/ })
      .click();
  }
}

async function confirmUninstall(name: string) {
  await tile(name).getByRole("button", { name: "卸载" }).click();
  await client.page.getByRole("alertdialog").getByRole("button", { name: "确认" }).click();
  await tile(name).waitFor({ state: "detached" });
}

test("a skill is found in the market, given to an agent, taken back and removed", async () => {
  await open("市场");
  await screen().getByRole("searchbox").fill("术语");
  await tile("中英互译").getByRole("button", { name: "添加" }).click();
  await tile("中英互译").waitFor({ state: "detached" });

  await open("技能");
  await tile("中英互译").getByRole("link").press("Enter");
  await openAgents();
  const scout = screen().getByRole("checkbox", { name: /Scout/ });
  // The answer comes when the user has been away and is back.
  await dev({ rules: [{ method: "POST", path: "/api/agents/*", hold: "switch" }] });
  await scout.click();
  await screen().getByText("1 / 5 已挂上").first().waitFor();
  await screen().getByRole("link", { name: "返回插件" }).click();
  await open("技能");
  await tile("中英互译").getByRole("link").click();
  await screen().getByText("0 / 5 已挂上").first().waitFor();
  await dev({ release: "switch" });
  await screen().getByText("1 / 5 已挂上").first().waitFor();
  await openAgents();

  await dev({
    rules: [{ method: "DELETE", path: "/api/agents/*", status: 500, body: { error: "稍后再试" } }],
  });
  await scout.click();
  await screen().getByRole("alert").getByText("稍后再试").waitFor();
  await expect.poll(() => scout.isChecked()).toBe(true);
  await scout.click();
  await screen().getByText("0 / 5 已挂上").first().waitFor();

  await screen().getByRole("link", { name: "返回插件" }).click();
  await open("技能");
  await confirmUninstall("中英互译");
  // The keyboard goes on with what is left there.
  await screen().getByRole("listitem").locator(":focus").waitFor();
});

test("a connection is authorised in the browser, and ready when the user is back", async () => {
  await open("市场");
  const page = await addressOpenedBy(client, () =>
    tile("飞书").getByRole("button", { name: "连接" }).click(),
  );
  await open("连接");
  await tile("飞书").getByRole("button", { name: "授权" }).waitFor();
  await fetch(page);
  await client.page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await tile("飞书").getByRole("button", { name: "授权" }).waitFor({ state: "detached" });
  await confirmUninstall("飞书");
});

test("an expert is recruited, also when the answer to that is lost", async () => {
  await open("市场");
  await dev({ rules: [{ method: "POST", path: "/api/agents/*", drop: "after" }] });
  await tile("项目经理").getByRole("button", { name: "招募" }).click();
  await screen().getByRole("heading", { name: "项目经理" }).waitFor();
  await screen().getByRole("tab", { name: "人设" }).waitFor();
  expect(await requests({ method: "POST", path: "/api/agents/*/fork" })).toHaveLength(1);
  await screen().getByRole("link", { name: "返回插件" }).click();
});

test("a list that fails takes away nothing, and is no sign that there is nothing", async () => {
  const skills = { path: "/v1/org/skills", status: 403, body: { error: "技能暂不开放" } };
  await open("技能");
  await tile("会议纪要").getByRole("link").click();
  await screen().getByRole("heading", { name: "会议纪要" }).waitFor();
  await dev({ rules: [{ ...skills, times: 2 }] });
  await client.page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await expect.poll(async () => (await requests({ path: skills.path })).at(-1)?.status).toBe(403);
  await screen().getByRole("heading", { name: "会议纪要" }).waitFor();

  await screen().getByRole("link", { name: "返回插件" }).click();
  await open("技能");
  await screen().getByRole("alert").getByText("技能暂不开放").waitFor();
  expect(await screen().getByText("还没有已安装的插件").count()).toBe(0);
  await screen().getByRole("alert").getByRole("button", { name: "刷新" }).click();
  await tile("会议纪要").waitFor();
});

test("WeCom's program is installed, and a bot connected with a code to scan", async () => {
  await open("市场");
  await dev({ rules: [{ method: "POST", path: "/v1/org/skills/wecom", hold: "skill" }] });
  await tile("企业微信").getByRole("button", { name: "安装" }).click();
  await client.page.getByRole("link", { name: "知识库" }).click();
  await client.page.getByRole("link", { name: "插件" }).click();
  await open("市场");
  await tile("企业微信").locator("[aria-busy]").waitFor();
  await dev({ release: "skill" });
  await tile("企业微信").getByRole("button", { name: "登录" }).waitFor();
  await tile("企业微信").getByRole("link").click();

  // WeCom's own site answers as it does once somebody has scanned the code.
  await client.app.evaluate(() => {
    const real = globalThis.fetch;
    const bot_info = { botid: "bot-2049", secret: "hush" };
    globalThis.fetch = async (address, init) =>
      String(address).startsWith("https://work.weixin.qq.com/")
        ? Response.json({ data: { scode: "s1", status: "success", bot_info } })
        : real(address, init);
  });
  const failure = { status: 503, body: { error: "暂时不能绑定" } };
  await dev({
    rules: [{ method: "POST", path: "/v1/org/connectors/wecom/credentials", ...failure }],
  });
  await press("扫码创建并绑定");
  await screen().getByRole("alert").getByText("暂时不能绑定").waitFor();
  expect(await requests({ method: "POST", path: "/v1/org/skills/wecom" })).toHaveLength(1);

  const [last] = (await requests()).slice(-1);
  await press("扫码创建并绑定");
  await screen().getByText("已连接").waitFor();
  const made = await requests({ method: "POST", path: "/v1/org/*", since: String(last?.n) });
  // The page then also asks which agents may use the new connection.
  const paths = made.map(({ path }) => path).filter((path) => !path.endsWith("/check"));
  expect(paths).toEqual([
    "/v1/org/connectors/wecom/install",
    "/v1/org/connectors/wecom/credentials",
    "/v1/org/skills/wecom",
  ]);
  expect(made[1]?.body).toMatchObject({ source: "QR", idempotencyKey: "wecom-qr-bot-2049" });

  // While one thing about the bot is saved, another can be changed.
  await dev({ rules: [{ method: "POST", path: "*/materials", hold: "address" }] });
  await screen().getByLabel("官方 MCP 地址").fill("https://wecom.example/doc?apikey=hush");
  await press("保存能力域");
  await screen().getByLabel("接待数字员工").click();
  await client.page.getByRole("option", { name: /Scout/ }).click();
  await screen().getByLabel("接待数字员工").getByText(/Scout/).waitFor();
  await dev({ release: "address" });
  await screen()
    .getByText(/ACTIVE/)
    .waitFor();
});

test("what one call can't tell is missing, and when none answers the user can try again", async () => {
  const refusal = { times: 2, status: 403, body: { error: "技能暂不开放" } };
  const refuse = (path: string) => ({ path, ...refusal });
  await dev({
    rules: [
      { path: "/v1/market/catalog", times: 2, status: 200, body: "null" },
      // Whoever sees no bots sees the other connections.
      { path: "/v1/org/connectors/*", times: 9, status: 404 },
    ],
  });
  await screen().getByRole("link", { name: "返回插件" }).click();
  await open("技能");
  await tile("会议纪要").waitFor();
  await open("连接");
  await tile("GitHub").waitFor();
  expect(await screen().getByRole("alert").count()).toBe(0);
  await open("技能");

  const all = ["/api/agents/official-templates", "/v1/org/skills", "/v1/market/catalog"];
  const more = ["/v1/mcp-connections/me", "/v1/agent/bootstrap", "/v1/org/connectors/*"];
  await dev({ rules: [...all, ...more].map(refuse) });
  await client.page.reload();
  await screen().getByRole("alert").getByText("技能暂不开放").waitFor();
  await dev({ rules: [] });
  await screen().getByRole("alert").getByRole("button").click();
  await tile("会议纪要").waitFor();
});
