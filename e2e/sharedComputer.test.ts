import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import {
  ask,
  dev,
  letFolderBeChosen,
  requests,
  results,
  signIn,
  signOut,
  startAgain,
  switchOrganization,
} from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient();
const folder = mkdtempSync(join(tmpdir(), "plans-"));

const conversation = () => client.page.getByRole("region", { name: "对话", exact: true });
const mode = (name: string) => client.page.getByRole("radio", { name });
const workspace = () => client.page.getByRole("button", { name: "选择工作区" });

/** What the service hears of a chat's settings. */
interface Told {
  permissionMode: string;
  workspaceRootLabel?: string;
}

async function chooseFolder() {
  await workspace().click();
  await client.page.getByRole("button", { name: "选择目录" }).click();
}

async function talk(text: string) {
  await ask(client, text);
  await conversation().getByText(`收到：${text}`).waitFor();
  await client.page.getByRole("button", { name: "发送" }).waitFor();
}

test("a new chat has the folder and the mode that its own member chose, also after a restart", async () => {
  await letFolderBeChosen(client, folder);
  await chooseFolder();
  await mode("询问").click();

  await client.close();
  await startAgain(client);
  await mode("询问").waitFor();
  await expect.poll(() => mode("询问").isChecked()).toBe(true);
  await switchOrganization(client, "Harbor Lab 港湾实验室");
  await talk("你好");
  await switchOrganization(client, "青屿科技");
  await talk("早上好");
  const turns = await requests({ path: "/v1/chat/stream" });
  const told = turns.map(({ body }) => (body as { desktopLocal: Told }).desktopLocal);
  expect(told.map((local) => [local.permissionMode, local.workspaceRootLabel])).toEqual([
    ["auto", undefined],
    ["normal", folder.split("/").at(-1)],
  ]);
});

/** An agent wants a command to be run for the open chat. */
async function requestCommand() {
  const sessionId = client.page.url().split("/").at(-1);
  const args = { command: "git", args: ["--version"] };
  const call = { tool: "desktop_shell_run", args, sessionId };
  return (await dev<{ requestId: string }>({ invoke: call })).requestId;
}

const resultOf = (requestId: string) =>
  expect.poll(async () => (await results()).find((result) => result.requestId === requestId));

test("what one person always allows is asked of the next", async () => {
  const first = await requestCommand();
  await conversation().getByRole("button", { name: "总是允许" }).click();
  await resultOf(first).toMatchObject({ ok: true });
  await resultOf(await requestCommand()).toMatchObject({ ok: true });

  await signOut(client, "林悦");
  await signIn(client, "chenmo");
  await letFolderBeChosen(client, folder);
  await chooseFolder();
  await mode("询问").click();
  await talk("你好");
  const asked = await requestCommand();
  await conversation().getByRole("button", { name: "拒绝" }).click();
  await resultOf(asked).toMatchObject({ text: expect.stringContaining("User rejected") });

  await signOut(client, "陈默");
  await signIn(client);
  await conversation().getByText("收到：早上好").waitFor();
  await resultOf(await requestCommand()).toMatchObject({ ok: true });
});

test("the computer is one host for each person in each organisation, and stays it", async () => {
  expect(await requests({ path: "/v1/desktop/hosts/register" })).toHaveLength(3);
  const polls = await requests({ path: "/v1/desktop/executor/poll" });
  const hosts = polls.map(({ body }) => (body as { hostId: string }).hostId);
  expect(new Set(hosts).size).toBe(3);
  expect(hosts.at(-1)).toBe(hosts[0]);
});
