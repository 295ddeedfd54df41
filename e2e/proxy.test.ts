import { once } from "node:events";
import { mkdtemp, writeFile } from "node:fs/promises";
import { createServer, type IncomingMessage, request } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { ask, type Client, dev, requests, signIn, startClient } from "./client";

/** Answers that have begun: without a word, the gateway may forget any of them. */
const answers: { forget(): void }[] = [];
/** It keeps what streams to itself, as some do until they have looked through the whole of it. */
let holdsStreams = false;
/** Files of which it takes no more than fits into the buffers on the way. */
const heldFiles: IncomingMessage[] = [];

/** As in a company whose computers reach everything by one gateway. */
const proxy = createServer((asked, answer) => {
  if (Number(asked.headers["content-length"]) > 1e7) return void heldFiles.push(asked);
  const { method, url = "", headers } = asked;
  const passedOn = request(url, { method, headers: { ...headers, via: "proxy" } }, (reply) => {
    if (holdsStreams && url.endsWith("/stream")) return;
    answer.writeHead(reply.statusCode ?? 502, reply.headers);
    reply.pipe(answer);
    if (url.endsWith("/v1/chat/stream")) answers.push({ forget: () => reply.unpipe(answer) });
  });
  passedOn.on("error", () => answer.destroy());
  answer.on("close", () => passedOn.destroy());
  asked.pipe(passedOn);
});

let client: Client | undefined;

afterAll(async () => {
  await client?.close();
  proxy.close();
});

test("behind a proxy a person signs in and works, and nothing tries to get past it", async () => {
  await once(proxy.listen(0, "127.0.0.1"), "listening");
  const { port } = proxy.address() as AddressInfo;
  // What goes to this very computer would else go directly.
  const switches = [`--proxy-server=127.0.0.1:${port}`, "--proxy-bypass-list=<-loopback>"];
  client = await startClient({ switches });
  await signIn(client);
  await ask(client, "早上好");
  await client.page.getByText("收到：早上好").waitFor();
  await client.page.getByRole("button", { name: "发送" }).waitFor();

  const past = (await requests()).filter(({ headers }) => headers.via !== "proxy");
  // The browser, whose part the test plays.
  expect(past.map(({ path }) => path)).toEqual(["/auth/desktop"]);
});

/** The lines of an answer, counted from the first one of the chat. */
const linesOf = (answer: number) =>
  client?.page.locator("[data-role=assistant]").nth(answer).locator("li").count() ?? 0;

test("an answer goes on when the connection that brought it falls silent", async () => {
  if (!client) throw new Error("The client has not started");
  await dev({ pace: 0, holdAnswers: 1000 });
  await ask(client, "long");
  await expect.poll(() => linesOf(1)).toBeGreaterThan(10);
  answers.at(-1)?.forget();
  await dev({ release: "answer" });
  await expect.poll(() => linesOf(1)).toBe(200);
});

test("an answer is read while it is written although a proxy holds it back", async () => {
  if (!client) throw new Error("The client has not started");
  await client.page.getByRole("main").getByRole("button", { name: "新对话" }).click();
  holdsStreams = true;
  await dev({ pace: 30, holdAnswers: 100_000 });
  await ask(client, "long");
  await expect.poll(() => linesOf(0)).toBeGreaterThan(10);
  expect(await linesOf(0)).toBeLessThan(200);
  await client.page.getByRole("button", { name: "停止生成" }).click();
});

test("a file shows how much of it has gone out, and goes no further once it is taken away", async () => {
  if (!client) throw new Error("The client has not started");
  const { page } = client;
  const folder = await mkdtemp(join(tmpdir(), "files-"));
  const files = ["log.txt", "plan.txt"].map((name) => join(folder, name));
  await writeFile(files[0] ?? "", Buffer.alloc(2e7));
  await writeFile(files[1] ?? "", "plan");
  await page.setInputFiles("input[type=file]", files);
  const sent = page.getByRole("progressbar", { name: "log.txt" });
  await expect
    .poll(async () => Number(await sent.getAttribute("aria-valuenow")))
    .toBeGreaterThan(0);
  expect(Number(await sent.getAttribute("aria-valuenow"))).toBeLessThan(99);

  await page.getByRole("button", { name: "移除附件" }).first().click();
  await page.getByRole("progressbar").first().waitFor({ state: "detached" });
  for (const file of heldFiles) file.on("error", () => {}).resume();
  const ends = () => heldFiles.map(({ destroyed, complete }) => ({ destroyed, complete }));
  await expect.poll(ends).toEqual([{ destroyed: true, complete: false }]);
  await dev({ pace: 0 });
  await ask(client, "看一下");
  await page.getByText("plan.txt（4 字节）").waitFor();
});
