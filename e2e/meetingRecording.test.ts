import { expect, test } from "vitest";
import { dev, requests, startAgain } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient();

const recordButton = () => client.page.getByRole("button", { name: "会议录音" });
const unsent = () => client.page.getByRole("button", { name: "有 1 条未完成会议，点击恢复上传" });

const uploads = async () =>
  (await requests({ method: "PUT", path: "/uploads/*" })).map(({ path, status }) => ({
    part: Number(path.split("/")[3]),
    status,
  }));

test("a recording outlasts storage that refuses and a client that is killed", async () => {
  await dev({ rules: [{ method: "PUT", path: "/uploads/*", status: 403, times: 100 }] });
  await recordButton().click();
  const secondPart = async () => (await uploads()).some(({ part }) => part === 2);
  await expect.poll(secondPart).toBe(true);
  // Some seconds of the third part are in no slice that has gone up.
  await client.page.waitForTimeout(3000);
  const ended = client.app.waitForEvent("close");
  client.app.process().kill("SIGKILL");
  await ended;

  await startAgain(client);
  await unsent().waitFor();
  await dev({ rules: [] });
  const completions = () => requests({ path: "/v1/meeting-recordings/*/complete-upload" });
  await expect.poll(async () => (await completions())[0]?.status).toBe(200);

  const stored = (await uploads()).filter(({ status }) => status === 200);
  expect(stored.map(({ part }) => part).sort()).toEqual([1, 2, 3]);
  expect((await completions())[0]?.body).toMatchObject({ partNumbers: [1, 2, 3] });
});

/** Whether the host has a file of this size open that nobody else can find, and that ends with it. */
function holdsNamelessFile(_electron: unknown, bytes: number) {
  const { fstatSync } = process.getBuiltinModule("node:fs");
  return Array.from({ length: 500 }).some((_, file) => {
    try {
      const { nlink, size } = fstatSync(file);
      return nlink === 0 && size === bytes;
    } catch {
      return false;
    }
  });
}

test("a running recording shows on every screen, until it is ended there and has arrived", async () => {
  const path = "/v1/meeting-recordings/*/complete-upload";
  const holdsRoom = () => client.app.evaluate(holdsNamelessFile, 16_000_000);
  await recordButton().click();
  await expect.poll(holdsRoom).toBe(true);
  await client.page.getByRole("link", { name: "知识库" }).click();
  // A second press that comes at once belongs to the first one.
  await client.page.waitForTimeout(1000);
  await dev({ rules: [{ path, status: 400, times: 100 }] });
  await recordButton().click();
  await recordButton().waitFor({ state: "detached" });
  await expect.poll(holdsRoom).toBe(false);
  const failure = client.page.getByText("会议录音还没有上传");
  await failure.getByRole("button", { name: "关闭" }).click();
  await failure.waitFor({ state: "detached" });
  await unsent().click();
  await failure.waitFor();
  await dev({ rules: [] });
  await expect.poll(async () => (await requests({ path })).at(-1)?.status).toBe(200);
  await unsent().waitFor({ state: "detached" });
  await failure.waitFor({ state: "detached" });
});
