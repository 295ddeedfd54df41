import { execFileSync } from "node:child_process";
import { expect, test } from "vitest";
import { dev, signIn, switchOrganization } from "./client";
import { signedInClient } from "./signedInClient";

/** In the page. */
declare const window: Required<Window>;

const client = signedInClient();

const address = () => new URL(client.page.url()).hash;
const body = () => client.page.locator("[contenteditable=true]");
const question = () => client.page.getByRole("alertdialog", { name: "有未保存的修改" });
const isVisible = () =>
  client.app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.isVisible());

async function answer(choice: "取消" | "确认") {
  await question().getByRole("button", { name: choice }).click();
  await question().waitFor({ state: "detached" });
}

async function openFirstDocument() {
  const { page } = client;
  await page.getByTitle("知识库").click();
  await page.locator("main a[href^='#/docs/']").first().click();
}

async function write(words: string) {
  const { page } = client;
  await openFirstDocument();
  await page.getByRole("button", { name: "编辑", exact: true }).click();
  await body().click();
  await page.keyboard.type(words);
}

/** A system without memory does that first. */
function endNetworkProcess() {
  const started = execFileSync("pgrep", ["-P", String(client.app.process().pid)], {
    encoding: "utf8",
  });
  const chromium = started.trim().replaceAll("\n", ",");
  execFileSync("pkill", ["-KILL", "-P", chromium, "-f", "NetworkService"]);
}

test("a page that no longer finds its own files comes anew, but not while a meeting is recorded", async () => {
  const { page } = client;
  const library = page.getByRole("link", { name: "知识库" });
  const recording = page.getByRole("button", { name: "会议录音" });
  await recording.click();
  await page.locator("[aria-pressed=true]").and(recording).waitFor();
  endNetworkProcess();
  await library.click();
  await page.getByRole("alert").getByText("并结束会议录音").waitFor();
  await page.waitForTimeout(1000);
  await recording.click();
  await recording.waitFor({ state: "detached" });

  await page.getByRole("link", { name: "同事圈" }).click();
  await library.click();
  await page.getByRole("link", { name: "新人手册" }).waitFor();
});

test("every way out asks before unsaved text is lost", async () => {
  const { app, page } = client;
  await page.getByRole("link", { name: "翻译一段合同" }).click();
  await write("还没写完");
  const document = address();
  const ways = [
    () => page.getByRole("button", { name: "取消", exact: true }).click(),
    () => page.getByRole("link", { name: "同事圈" }).click(),
    () => page.getByRole("button", { name: "开始对话" }).click(),
    () => page.getByRole("button", { name: "后退" }).click(),
    () => switchOrganization(client, "Harbor Lab 港湾实验室"),
    () =>
      app.evaluate(({ app, BrowserWindow }) => {
        BrowserWindow.getAllWindows()[0]?.close();
        app.quit();
      }),
    () => page.keyboard.press("ControlOrMeta+R"),
  ];
  for (const leave of ways) {
    void leave();
    await question().waitFor();
    expect(await isVisible()).toBe(true);
    await answer("取消");
    expect(await body().textContent()).toContain("还没写完");
    expect(address()).toBe(document);
  }
});

test("the end of a session asks nothing, and its writer finds the text and the chat again", async () => {
  const { page } = client;
  await dev({ revoke: "refresh" });
  await page.evaluate(async () => {
    await window.api.secureStore.set("zavik.desktop.expiresAt", new Date(0).toISOString());
    await fetch("/api/agents").catch(() => {});
  });
  await page.getByText("登录已失效，请重新登录").waitFor();
  expect(await question().count()).toBe(0);

  await signIn(client);
  await openFirstDocument();
  await page.locator("main").getByText("还没写完").waitFor();
  await page.evaluate(() => {
    window.location.hash = "#/agent";
  });
  await expect.poll(address).toBe("#/agent/ses05");
});

test("whoever lets the text go has quit", async () => {
  const { app } = client;
  await write("重来一遍");
  const closed = app.waitForEvent("close");
  await app.evaluate(({ app }) => void app.quit());
  await question().waitFor();
  void question()
    .getByRole("button", { name: "确认" })
    .click()
    .catch(() => {});
  await closed;
});
