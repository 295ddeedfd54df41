import { resolve } from "node:path";
import { type CDPSession, chromium } from "playwright-core";
import config from "../../electron.vite.config.mjs";
import type { AnswerPage } from "./page";

declare const answers: AnswerPage;

/** How many pieces the whole answer has. */
export const ALL = 860;

let opened: ReturnType<typeof openPage> | undefined;

/** A page with the parts of the client that draw answers, and with those of others. */
async function openPage() {
  const { build, preview } = await import("vite");
  const outDir = resolve("out/bench");
  await build({
    ...config.renderer,
    root: "bench/answers",
    logLevel: "error",
    build: { outDir, emptyOutDir: true, chunkSizeWarningLimit: 5000 },
  });
  const server = await preview({ root: "bench/answers", build: { outDir }, logLevel: "error" });
  const browser = await chromium.launch({ executablePath: "/usr/bin/chromium" });
  const page = await browser.newPage({ viewport: { width: 900, height: 900 } });
  await page.goto(server.resolvedUrls?.local[0] ?? "");
  const session = await page.context().newCDPSession(page);
  await session.send("Performance.enable", { timeDomain: "threadTicks" });
  return { page, session };
}

/** The milliseconds of work that the page has done so far. */
async function workOf(session: CDPSession) {
  const { metrics } = await session.send("Performance.getMetrics");
  return 1000 * (metrics.find(({ name }) => name === "TaskDuration")?.value ?? 0);
}

/** Lets pieces of the answer arrive: what they cost, all in all and each while the page waits. */
export async function streamPieces(view: string, from = 0, to = ALL) {
  opened ??= openPage();
  const { page, session } = await opened;
  await page.evaluate(([view, from]) => answers.open(view, from), [view, from] as const);
  const before = await workOf(session);
  const times = await page.evaluate((to) => answers.write(to), to);
  return { work: (await workOf(session)) - before, times };
}
