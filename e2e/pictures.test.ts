import { once } from "node:events";
import { createServer } from "node:http";
import { expect, test } from "vitest";
import { dev } from "./client";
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

test("an avatar that could keep the page busy is not drawn", async () => {
  const { page } = client;
  const hugePicture = Buffer.from(
    "R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7",
    "base64",
  );
  for (const side of [6, 8]) hugePicture.writeUInt16LE(5000, side);
  const replies: Record<string, [type: string, body: string | Buffer]> = {
    "/drawing": ["image/svg+xml", '<svg xmlns="http://www.w3.org/2000/svg"/>'],
    "/huge": ["image/gif", hugePicture],
  };
  const stranger = createServer(({ url = "" }, response) => {
    const [type, body] = replies[url] ?? ["", ""];
    response.writeHead(200, { "Content-Type": type }).end(body);
  }).listen(0, "127.0.0.5");
  await once(stranger, "listening");
  const { port } = stranger.address() as { port: number };
  const avatar = (id: string, name: string) => ({
    record: "user",
    id,
    set: { avatarUrl: `http://127.0.0.5:${port}/${name}` },
  });
  await dev({ patch: [avatar("chenmo", "drawing"), avatar("suqing", "huge")] });

  await page.getByRole("link", { name: "同事圈" }).click();
  const card = (title: string) =>
    page.getByRole("main").getByRole("listitem").filter({ hasText: title });
  await card("API gateway v2.8 rollout").getByText("陈", { exact: true }).waitFor();
  await card("Beta 用户激励预算").getByText("苏", { exact: true }).waitFor();
  await card("桌面端周会").locator("img:visible").waitFor();
  stranger.close();
});
