import type { Page } from "playwright-core";
import { compare } from "./compare";
import { startWithLongChat } from "./longChats";

export const name = "Typing beside an answer that arrives in a long chat, to typing beside nothing";
export const limit = 1.7;

/** How late the letters are that somebody types in the second pane, one every 30 ms. */
const lateness = (page: Page) =>
  page.evaluate(async () => {
    const [, field] = document.querySelectorAll("textarea");
    field?.focus();
    let late = 0;
    for (let letter = 0; letter < 60; letter++) {
      const due = performance.now() + 30;
      await new Promise((resolve) => setTimeout(resolve, 30));
      document.execCommand("insertText", false, "字");
      late += performance.now() - due;
    }
    return late;
  });

async function startWithTwoPanes(chat: string) {
  const client = await startWithLongChat();
  const { page } = client;
  await page.getByRole("link", { name: chat, exact: true }).click();
  await page.getByRole("button", { name: "向右分屏" }).click();
  await page.locator("textarea").nth(1).waitFor();
  return client;
}

export async function measure() {
  const quiet = await startWithTwoPanes("空对话");
  const busy = await startWithTwoPanes("长对话");
  const question = busy.page.locator("textarea").first();
  await question.fill("long");
  await question.press("Enter");
  await busy.page.getByRole("button", { name: "停止生成" }).waitFor();
  const ratio = await compare(
    () => lateness(busy.page),
    () => lateness(quiet.page),
  );
  await Promise.all([quiet.close(), busy.close()]);
  return ratio;
}
