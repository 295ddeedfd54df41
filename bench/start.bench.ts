import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { startClient } from "../e2e/client";
import { browser } from "./browser";
import { compare } from "./compare";

export const name = "Start until the sign-in button can be pressed, to a plain page";
export const limit = 1.6;

export const measure = () => compare(startOfClient, startOfPlainPage);

/** Waits until a click would reach the button, without a click. */
async function canBePressed(page: Page, button: string) {
  // A locator looks again only after up to 100 ms, this with every frame.
  await page.waitForFunction((selector) => document.querySelector(selector), button);
  await page.locator(button).click({ trial: true });
}

async function startOfClient(): Promise<number> {
  const start = performance.now();
  const client = await startClient();
  await canBePressed(client.page, "#desktop-workspace-signin-cta");
  const time = performance.now() - start;
  await client.close();
  return time;
}

const plainPage = "<h1>先登录，再开始对话</h1><button>在浏览器中登录</button>";

async function startOfPlainPage(): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), "plain-page-"));
  const start = performance.now();
  const context = await chromium.launchPersistentContext(folder, browser);
  const page = await context.newPage();
  await page.setContent(plainPage);
  await canBePressed(page, "button");
  const time = performance.now() - start;
  await context.close();
  return time;
}
