import { beforeAll, expect, test } from "vitest";
import { dev, requests } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient();
// Wide enough for the buttons of a row, which stand in a menu elsewhere.
beforeAll(() => client.page.setViewportSize({ width: 1360, height: 860 }));

/** Opens a part of an agent's editor, as a link to the agent does. */
async function openAgent(id: string, ...tabs: string[]) {
  await client.page.evaluate((agent) => {
    window.location.hash = `/plugins/experts/${agent}`;
  }, id);
  for (const name of tabs) await client.page.getByRole("tab", { name, exact: true }).click();
}

const main = () => client.page.getByRole("main");
const section = (heading: string) =>
  main()
    .locator("section")
    .filter({ has: client.page.getByRole("heading", { name: heading }) });
const press = (name: string) => main().getByRole("button", { name, exact: true }).click();
const answer = (name: string) =>
  client.page.getByRole("alertdialog").getByRole("button", { name }).click();

async function sent(method: string, path: string) {
  return (await requests({ method, path })).map(({ body }) => body);
}

test("a failed load costs no binding, and two panels that write at once lose nothing", async () => {
  const bindings = "/v1/agents/scout/document-bindings";
  await dev({ rules: [{ method: "GET", path: bindings, status: 502, body: "<html>" }] });
  await openAgent("scout", "记忆");
  const documents = section("长期文档绑定");
  await documents.getByRole("alert").getByText("请求失败（HTTP 502）").waitFor();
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
  const [first, second] = (await sent("PUT", bindings)) as { documentIds: string[] }[];
  expect(first?.documentIds).toHaveLength(1);
  expect(second?.documentIds).toEqual([...(first?.documentIds ?? []), "cardguidelines"]);

  // The primary event goes, and the next one takes its place.
  const events = section("关联事件");
  await events.getByLabel("搜索并添加事件").fill("card");
  await events.getByRole("button", { name: /^添加/ }).first().click();
  await events.getByRole("row").nth(2).waitFor();
  await events.getByRole("button", { name: "移除" }).first().click();
  await events.getByRole("row").nth(2).waitFor({ state: "detached" });
  expect(await events.getByRole("switch").first().isChecked()).toBe(true);
});
