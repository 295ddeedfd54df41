import type { Page } from "playwright-core";
import { compare } from "./compare";
import { startWithFeed } from "./longFeed";

export const name = "Scrolling through a feed of 500 events, a step, to one of 20";
export const limit = 1.5;

const STEPS = 60;

/** Goes down from the middle; answers how long a step takes to be on the screen. */
const scroll = (page: Page) =>
  page.evaluate(async (steps) => {
    const feed = document.querySelector("main") as HTMLElement;
    feed.scrollTop = feed.scrollHeight / 3;
    const start = performance.now();
    for (let step = 0; step < steps; step++) {
      feed.scrollTop += 24;
      await new Promise(requestAnimationFrame);
    }
    return (performance.now() - start) / steps;
  }, STEPS);

export async function measure() {
  const events = Array.from({ length: 500 }, (_, index) => ({
    id: `many${index}`,
    title: `第 ${index} 件事`,
  }));
  const { page, close } = await startWithFeed(events);
  const refresh = page.getByRole("button", { name: "刷新" });
  const more = page.getByRole("button", { name: "加载更多", exact: true });
  const ratio = await compare(
    async () => {
      while ((await page.getByRole("heading", { level: 2 }).count()) < 500) await more.click();
      return scroll(page);
    },
    async () => {
      await refresh.click();
      await page.getByRole("heading", { name: "第 20 件事" }).waitFor({ state: "detached" });
      return scroll(page);
    },
    3,
  );
  await close();
  return ratio;
}
