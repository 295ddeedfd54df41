import { resolve } from "node:path";
import { chromium } from "playwright-core";
import config from "../../electron.vite.config.mjs";
import { browser as installedBrowser } from "../browser";
import { type AnswerName, answers } from "./answer";
import type { AnswerPage } from "./page";

declare const answerPage: AnswerPage;

/** A browser and the address of a page that draws answers, with the client's parts and others. */
async function openBrowser() {
  const { build, preview } = await import("vite");
  const outDir = resolve("out/bench");
  await build({
    ...config.renderer,
    root: "bench/answers",
    logLevel: "error",
    build: { outDir, emptyOutDir: true, chunkSizeWarningLimit: 5000 },
  });
  const server = await preview({ root: "bench/answers", build: { outDir }, logLevel: "error" });
  const browser = await chromium.launch(installedBrowser);
  return { browser, address: server.resolvedUrls?.local[0] ?? "" };
}

let opened: ReturnType<typeof openBrowser> | undefined;

/** Opens a page on which so many pieces of the answer have arrived. */
export async function openAnswer(view: string, answer: AnswerName = "mixed", arrived = 0) {
  opened ??= openBrowser();
  const { browser, address } = await opened;
  const page = await browser.newPage({ viewport: { width: 900, height: 900 } });
  await page.goto(address);
  await page.evaluate((options) => answerPage.open(...options), [view, answer, arrived] as const);
  const session = await page.context().newCDPSession(page);
  await session.send("Performance.enable", { timeDomain: "threadTicks" });
  // What the opening has left behind would else be cleared away while pieces arrive.
  await session.send("HeapProfiler.collectGarbage");

  async function workSoFar() {
    const { metrics } = await session.send("Performance.getMetrics");
    return 1000 * (metrics.find(({ name }) => name === "TaskDuration")?.value ?? 0);
  }

  /** Lets more pieces arrive: what they cost, all in all and each while the page waits. */
  async function write(count: number) {
    await page.bringToFront();
    // The client draws three times a second and lets that type itself out; here each frame has a piece.
    await page.emulateMedia({ reducedMotion: "reduce" });
    const before = await workSoFar();
    const times = await page.evaluate((count) => answerPage.write(count), count);
    return { work: (await workSoFar()) - before, times };
  }

  /** Lets pieces arrive at a pace: what that costs the processor, drawing and painting included. */
  async function stream(count: number, paceMs: number) {
    await page.bringToFront();
    const whole = await browser.newBrowserCDPSession();
    async function processorTime() {
      const { processInfo } = await whole.send("SystemInfo.getProcessInfo");
      return 1000 * processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0);
    }
    const before = await processorTime();
    await page.evaluate(([count, pace]) => answerPage.write(count, pace), [count, paceMs] as const);
    return (await processorTime()) - before;
  }

  return { write, stream, close: () => page.close() };
}

interface Stretch {
  answer?: AnswerName;
  from?: number;
  to?: number;
}

/** Lets pieces arrive on a page of their own: all of the answer, unless it says which. */
export async function streamPieces(view: string, { answer = "mixed", from = 0, to }: Stretch = {}) {
  const opened = await openAnswer(view, answer, from);
  const result = await opened.write((to ?? answers[answer].length) - from);
  await opened.close();
  return result;
}
