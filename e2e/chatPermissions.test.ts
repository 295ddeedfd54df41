import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeAll, expect, test } from "vitest";
import { dev, letFolderBeChosen, results, startAgain } from "./client";
import { signedInClient } from "./signedInClient";

const project = mkdtempSync(join(tmpdir(), "project-"));
const client = signedInClient({ reset: true, pace: 0 });
beforeAll(() => letFolderBeChosen(client, project));

const row = () => client.page.getByRole("listitem").filter({ hasText: "迁移步骤拆解" });
const mode = (name: string) => client.page.getByRole("radio", { name });

test("what a chat may do shows alike wherever it is open", async () => {
  const { page } = client;
  await row().getByRole("link").click();
  await page.getByRole("button", { name: "选择工作区" }).click();
  await page.getByRole("button", { name: "选择目录" }).click();
  await page.getByRole("button", { name: "向右分屏" }).click();
  await row().getByRole("link").click();
  await expect.poll(() => mode("询问").count()).toBe(2);
  await mode("询问").first().click();
  await expect.poll(() => mode("询问").last().isChecked()).toBe(true);
  await expect.poll(() => page.getByText(project.split("/").at(-1) as string).count()).toBe(2);
});

test("it holds from the start, before the chat is opened", async () => {
  await client.close();
  await startAgain(client);
  const { page } = client;
  await row().waitFor();
  const call = { tool: "desktop_shell_run", args: { command: "pwd" }, sessionId: "ses04" };
  await dev({ invoke: call });
  await page.getByRole("button", { name: "打开会话" }).click();
  await page.getByRole("button", { name: "允许", exact: true }).click();
  await expect.poll(async () => JSON.stringify(await results())).toContain(project);
});
