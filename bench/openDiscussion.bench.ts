import type { Page } from "playwright-core";
import { compare } from "./compare";
import { startWithFeed } from "./longFeed";

export const name = "Opening a discussion of 300 comments until the last one shows, to one of 20";
export const limit = 1.8;

/**
 * Opens a card's discussion, which has been loaded since the pointer came to its button; answers
 * how long it takes until `last` shows.
 */
const open = (page: Page, title: string, last: string) =>
  page.evaluate(
    async ([title, last]) => {
      const button = document
        .querySelector(`[aria-label$="${title}"]`)
        ?.closest("li")
        ?.querySelector<HTMLElement>("[aria-expanded]");
      button?.focus();
      // Once they are loaded, none of them counts as new.
      while (button?.textContent?.includes("未读")) await new Promise(requestAnimationFrame);
      const start = performance.now();
      button?.click();
      while (!document.getElementById(last)) await new Promise(requestAnimationFrame);
      await new Promise(requestAnimationFrame);
      const time = performance.now() - start;
      button?.click();
      while (document.getElementById(last)) await new Promise(requestAnimationFrame);
      return time;
    },
    [title, last] as const,
  );

export async function measure() {
  const { page, close } = await startWithFeed([
    { id: "long", title: "长讨论", comments: 300 },
    { id: "short", title: "短讨论", comments: 20 },
  ]);
  // A card loads its discussion once, so each round begins with new cards.
  const anew = async () => {
    await page.getByRole("link", { name: "知识库" }).click();
    await page.getByRole("link", { name: "同事圈" }).click();
    await page.getByRole("heading", { name: "长讨论" }).waitFor();
  };
  const ratio = await compare(
    async () => {
      await anew();
      return open(page, "长讨论", "comment-longcomment299");
    },
    () => open(page, "短讨论", "comment-shortcomment19"),
  );
  await close();
  return ratio;
}
