import { expect, test } from "vitest";
import { signedInClient } from "./signedInClient";

const client = signedInClient();

test("a double click removes one file, and somebody quick removes several", async () => {
  const { page } = client;
  const chosen = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "上传附件" }).click();
  const files = ["a", "b", "c", "d"].map((name) => ({
    name: `${name}.txt`,
    mimeType: "text/plain",
    buffer: Buffer.from(name),
  }));
  await (await chosen).setFiles(files);
  const crosses = page.getByRole("button", { name: "移除附件" });
  await expect.poll(() => crosses.count()).toBe(4);

  const { x, y, width, height } = (await crosses.first().boundingBox()) ?? expect.fail();
  const place = [x + width / 2, y + height / 2] as const;
  await page.mouse.dblclick(...place, { delay: 50 });
  expect(await crosses.count()).toBe(3);
  for (const left of [2, 1, 0]) {
    await page.mouse.click(...place);
    expect(await crosses.count()).toBe(left);
  }
});
