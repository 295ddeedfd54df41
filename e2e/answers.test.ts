import { expect, test } from "vitest";
import { ask, dev } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient({ pace: 0 });

const composer = () => client.page.getByPlaceholder("描述你想完成的任务");
const answer = () => client.page.locator("[data-agent-message-id][data-role=assistant]").last();

async function askInNewChat(question: string) {
  await client.page.getByRole("main").getByRole("button", { name: "新对话" }).click();
  await ask(client, question);
}

/** What a press on a button of the card hands to the user as a file, opened as a picture. */
async function pictureSavedBy(card: number, button: string) {
  const figure = answer().locator("figure").nth(card);
  await figure.hover();
  const file = await client.page.evaluateHandle(() => {
    const { createObjectURL } = URL;
    return {
      saved: new Promise<{ type: string; width: number }>((resolve) => {
        URL.createObjectURL = (file: Blob) => {
          URL.createObjectURL = createObjectURL;
          const picture = new Image();
          const address = createObjectURL(file);
          picture.onload = () => resolve({ type: file.type, width: picture.naturalWidth });
          picture.src = address;
          return address;
        };
      }),
    };
  });
  await figure.getByRole("button", { name: button }).click();
  return file.evaluate(({ saved }) => saved);
}

test("what is marked in an answer stays marked once the service keeps it", async () => {
  const { page } = client;
  await dev({ holdAnswers: 10 });
  await askInNewChat("你好");
  await answer().getByText("收到：你好").selectText();
  const written = await answer().getAttribute("data-agent-message-id");
  await dev({ release: "answer" });
  await expect.poll(() => answer().getAttribute("data-agent-message-id")).not.toBe(written);
  expect(await page.evaluate(() => String(getSelection()))).toBe("收到：你好");
});

test("an answer shows everything that markdown can do", async () => {
  await askInNewChat("rich");
  await answer().getByText("README.md").waitFor();
  for (const part of [
    "table >> text=托盘图标模糊",
    "li >> text=复现三个问题",
    "strong >> text=“一定要保存”",
    ".katex >> text=cost",
    "pre .token.keyword >> text=async",
    "figure img[alt=流程图]",
    "figure svg >> text=每天丢失的草稿",
  ]) {
    await answer().locator(part).first().waitFor();
  }
  expect(await answer().textContent()).not.toContain("喜欢先看结论");

  // In one line, the signs of the first formula say the same, and those of the second one do not.
  await answer().selectText();
  // As a key that is held may do, within one frame.
  await client.page.evaluate(() => document.execCommand("copy") && document.execCommand("copy"));
  const copied = await client.page.evaluate(() => navigator.clipboard.readText());
  expect(copied).toMatch(/成本是 O\(1\)，一天下来：\s+\$\$\\text\{cost\} = [^\n]+\$\$\n/);
  await expect.poll(() => answer().locator(".katex").count()).toBe(2);

  const copy = answer().getByRole("button", { name: "复制代码" });
  await copy.click();
  await answer().getByRole("button", { name: "已复制" }).waitFor();

  const picture = answer().getByRole("img", { name: "新图标在 150% 缩放下的样子" });
  // Another element holds its place until it is near.
  const width = () =>
    picture.evaluate((image) => {
      image.scrollIntoView();
      return (image as HTMLImageElement).naturalWidth;
    });
  await expect.poll(width).toBeGreaterThan(0);
});

test.each([
  [0, "下载 SVG 图表", "image/svg+xml;charset=utf-8"],
  [0, "下载 PNG 图片", "image/png"],
  [1, "下载 SVG 图表", "image/svg+xml;charset=utf-8"],
  [1, "下载 PNG 图片", "image/png"],
])("drawing %i is saved by %s as a picture", async (card, button, type) => {
  const saved = await pictureSavedBy(card, button);
  expect(saved.type).toBe(type);
  expect(saved.width).toBeGreaterThan(400);
});

test("the user types on while a long answer arrives", async () => {
  const { page } = client;
  await dev({ pace: 4 });
  await askInNewChat("long");
  await answer().locator("li").nth(20).waitFor();
  const words = "不必等它写完，下一个问题已经在这里了。".repeat(3);
  await composer().pressSequentially(words, { delay: 20 });
  expect(await composer().inputValue()).toBe(words);

  await page.getByRole("button", { name: "停止生成" }).waitFor({ state: "detached" });
  await expect.poll(() => answer().locator("ol > li").count()).toBe(200);
});

test("an answer types itself out: what is new follows what was there", async () => {
  const { page } = client;
  await dev({ pace: 0, holdAnswers: 200 });
  await askInNewChat("long");
  const length = async () => (await answer().textContent())?.length;
  await expect.poll(length).toBeGreaterThan(150);
  await page.evaluate(() => {
    const { animate } = Element.prototype;
    Element.prototype.animate = function (...order) {
      const animation = animate.apply(this, order);
      animation.pause();
      return animation;
    };
  });
  await dev({ holdAnswers: 600 });
  await expect.poll(length).toBeGreaterThan(550);
  const typing = () =>
    page.evaluateHandle(() =>
      document.getAnimations().filter(({ playState }) => playState === "paused"),
    );
  await expect.poll(async () => (await (await typing()).jsonValue()).length).toBe(2);

  const paragraphs = answer().locator("p, li");
  const look = () => Promise.all([paragraphs.first().screenshot(), paragraphs.last().screenshot()]);
  const [old, added] = await look();
  await (await typing()).evaluate((covers) => {
    for (const cover of covers) cover.finish();
  });
  const [oldLater, addedLater] = await look();
  expect(oldLater.equals(old)).toBe(true);
  expect(addedLater.equals(added)).toBe(false);
  await page.reload();
});
