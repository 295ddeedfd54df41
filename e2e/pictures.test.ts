import { expect, test } from "vitest";
import { signedInClient } from "./signedInClient";

const client = signedInClient();

const viewer = () => client.page.getByRole("dialog");
const thumbnail = (fileName: string) =>
  client.page.getByRole("button", { name: `预览附件「${fileName}」` });

/** Which point of the picture is in the middle of the view, and how wide the picture is drawn. */
const view = () =>
  viewer()
    .getByRole("img")
    .evaluate((picture) => {
      const drawn = picture.getBoundingClientRect();
      const stage = (picture.parentElement as HTMLElement).getBoundingClientRect();
      const x = (stage.left + stage.width / 2 - drawn.left) / drawn.width;
      const y = (stage.top + stage.height / 2 - drawn.top) / drawn.height;
      return { x, y, width: drawn.width };
    });

test("the pictures of a message open at the pressed one and are looked at by keys", async () => {
  const { page } = client;
  await page.getByRole("link", { name: "看看这两张截图" }).click();
  await thumbnail("tray-150-new.png").click();
  await viewer().getByText("2 / 2").waitFor();
  await page.keyboard.press("ArrowLeft");
  await viewer().getByText("tray-150-old.png").waitFor();
  await viewer().getByRole("img").waitFor();

  for (const key of ["+", "+", "+"]) await page.keyboard.press(key);
  const { width } = await view();
  await page.mouse.move(640, 400);
  await page.mouse.down();
  await page.mouse.move(560, 350, { steps: 4 });
  await page.mouse.up();
  const before = await view();
  expect(before.x).toBeGreaterThan(0.51);
  await page.keyboard.press("+");
  const after = await view();
  expect(after.width).toBeGreaterThan(width);
  expect(after.x).toBeCloseTo(before.x, 2);
  expect(after.y).toBeCloseTo(before.y, 2);

  await page.keyboard.press("Escape");
  await viewer().waitFor({ state: "detached" });
  const focused = page.locator(":focus");
  await expect.poll(() => focused.getAttribute("aria-label")).toContain("tray-150-new.png");
});
