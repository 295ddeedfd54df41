import type { Page } from "playwright-core";
import { type Client, dev, signIn, startClient } from "../e2e/client";
import { compare } from "./compare";

async function startEditing(slug: string): Promise<Client> {
  const client = await startClient();
  await signIn(client);
  const { page } = client;
  await page.getByTitle("知识库", { exact: true }).click();
  await page.getByRole("searchbox").fill(slug);
  await page.locator(`a[href="#/docs/${slug}"]`).first().click();
  await page.getByRole("button", { name: "编辑" }).click();
  await page.locator(".document-rich-editor__content :focus").waitFor();
  return client;
}

/** How long the letters take, each until the page is laid out again. */
const typingTime = (page: Page) =>
  page.evaluate(async () => {
    const paragraphs = [...document.querySelectorAll(".document-rich-editor__content p")];
    const middle = paragraphs[Math.floor(paragraphs.length / 2)] as Element;
    getSelection()?.collapse(middle, 0);
    await new Promise((resolve) => setTimeout(resolve, 50));
    const start = performance.now();
    for (let letter = 0; letter < 40; letter++) {
      document.execCommand("insertText", false, "字");
      // The editor, then the screen around it.
      for (let turn = 0; turn < 3; turn++) await new Promise((resolve) => setTimeout(resolve));
      document.body.getBoundingClientRect();
    }
    return performance.now() - start;
  });

/** How many times as long a letter takes in the middle of a text as in an empty one. */
export async function compareTyping(body: string) {
  await dev({ patch: { record: "document", id: "handbook", set: { body } } });
  const long = await startEditing("handbook");
  const empty = await startEditing("empty-note");
  const ratio = await compare(
    () => typingTime(long.page),
    () => typingTime(empty.page),
  );
  for (const { page, close } of [long, empty]) {
    // The client asks what is to become of the letters.
    await page.getByRole("button", { name: "取消" }).click();
    await page.getByRole("alertdialog").getByRole("button", { name: "确认" }).click();
    await close();
  }
  return ratio;
}
