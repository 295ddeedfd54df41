import { expect, test } from "vitest";
import { longAnswer } from "../dev/service/agent/texts";
import { ask, crashService, dev, requests } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient({ pace: 0 });

const conversation = () => client.page.getByRole("region", { name: "对话", exact: true });

/** The words alone, without the numbers that stand before the paragraphs. */
const words = (text: string | null) => text?.replace(/[\d.\s]/g, "") ?? "";
const answer = words(longAnswer());
const shown = async () => words(await conversation().textContent());

/** Leaves the answer in its middle, until it is released. */
async function askAndReadABit() {
  await dev({ holdAnswers: 1000 });
  await ask(client, "long");
  await expect.poll(shown).toContain(answer.slice(0, 500));
}

const wholeAnswers = async () => (await shown()).split(answer).length - 1;

test("an answer goes on after a reload in its middle, once", async () => {
  await askAndReadABit();
  await client.page.reload();
  await expect.poll(shown).toContain(answer.slice(0, 500));
  await dev({ release: "answer" });
  await expect.poll(wholeAnswers).toBe(1);
  expect(await requests({ method: "POST", path: "/v1/chat/stream" })).toHaveLength(1);
  expect(await requests({ path: "/v1/chat/sessions/*/stream" })).toHaveLength(1);
});

test("whoever comes back in the middle of an answer reads on at once, and gets its rest", async () => {
  const { page } = client;
  await page.getByRole("link", { name: "迁移步骤拆解" }).click();
  await askAndReadABit();
  await page.getByRole("link", { name: "设置" }).click();
  await dev({ rules: [{ path: "/v1/chat/sessions/ses04", hold: "session" }] });
  await page.goBack();
  await expect.poll(shown).toContain(answer.slice(0, 500));
  await page.getByRole("button", { name: "停止生成" }).waitFor();
  await dev({ rules: [], release: "session" });
  await dev({ release: "answer" });
  await expect.poll(wholeAnswers).toBe(1);
});

test("what had arrived stays when the service goes down, and the answer can be had anew", async () => {
  const { page } = client;
  await page.getByRole("link", { name: "翻译一段合同" }).click();
  await askAndReadABit();
  await crashService();
  const failure = page.getByRole("main").getByText("网络暂时不可用");
  await failure.waitFor();
  await dev({ pace: 0 });
  expect(await shown()).toContain(answer.slice(0, 500));

  await conversation().getByRole("article").last().hover();
  await conversation().getByRole("button", { name: "重新生成此条回复" }).click();
  await expect.poll(wholeAnswers).toBe(1);
  await failure.waitFor({ state: "detached" });
});

test("an earlier answer is made anew only with a yes, since what was said later goes", async () => {
  const { page } = client;
  const messages = conversation().getByRole("article");
  const before = await messages.count();
  const answerQuestion = async (name: string) => {
    await messages.nth(1).hover();
    await messages.nth(1).getByRole("button", { name: "重新生成此条回复" }).click();
    await page.getByRole("alertdialog").getByRole("button", { name }).click();
    await page.getByRole("alertdialog").waitFor({ state: "detached" });
  };
  await answerQuestion("取消");
  expect(await messages.count()).toBe(before);
  await answerQuestion("确认");
  await expect.poll(() => messages.count()).toBe(2);
});
