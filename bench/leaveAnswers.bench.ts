import { type Client, signIn, startClient } from "../e2e/client";
import { compare } from "./compare";

export const name = "Another screen while three answers arrive, to one while the chats rest";
export const limit = 1.5;

async function startWithThreePanes(): Promise<Client> {
  const client = await startClient();
  await signIn(client);
  const { page } = client;
  await page.setViewportSize({ width: 1600, height: 900 });
  for (const panes of [2, 3]) {
    await page.getByRole("button", { name: "向右分屏" }).first().click();
    await page
      .locator("main textarea")
      .nth(panes - 1)
      .waitFor();
  }
  const slow = await page.context().newCDPSession(page);
  await slow.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  return client;
}

/** How long the chats still stand there after a press on another screen. */
const leave = (page: Client["page"]) => async () => {
  const time = await page.evaluate(async () => {
    const start = performance.now();
    document.querySelector<HTMLElement>("aside a[href='#/docs']")?.click();
    while (document.querySelector("main textarea")) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });
  await page.goBack();
  await page.locator("main textarea").nth(2).waitFor();
  return time;
};

export async function measure() {
  const [quiet, busy] = [await startWithThreePanes(), await startWithThreePanes()];
  for (const pane of [0, 1, 2]) {
    const question = busy.page.locator("main textarea").nth(pane);
    await question.fill("long");
    await question.press("Enter");
  }
  await busy.page.getByRole("button", { name: "停止生成" }).nth(2).waitFor();
  const ratio = await compare(leave(busy.page), leave(quiet.page), 5);
  await Promise.all([quiet.close(), busy.close()]);
  return ratio;
}
