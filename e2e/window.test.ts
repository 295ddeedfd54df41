import { execFileSync } from "node:child_process";
import { existsSync, mkdtempSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { addressOpenedBy, type Client, signIn, startAgain, startClient } from "./client";

/** In the page. */
declare const window: Required<Window> & { draft?: string };

let client: Client;

beforeAll(async () => {
  client = await startClient({ env: { DEV_BUTTONS_LEFT: "80" } });
  await client.page.locator("#desktop-workspace-signin-cta").waitFor();
});

afterAll(() => client?.close());

const isVisible = () =>
  client.app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.isVisible());

test("the window appears, and once it is closed, a new page does not bring it back", async () => {
  const { app, page } = client;
  await expect.poll(isVisible).toBe(true);
  await app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.close());
  await page.reload();
  await page.locator("#desktop-workspace-signin-cta").waitFor();
  expect(await isVisible()).toBe(false);
});

test("nothing lies beneath window buttons at the left", async () => {
  const firstButton = client.page.getByRole("button", { name: "收起侧栏" });
  await expect.poll(async () => (await firstButton.boundingBox())?.x).toBeGreaterThan(80);
});

test("closing hides the window, and a second start shows the same page again", async () => {
  const { app, page, userDataDir } = client;
  await page.evaluate(() => {
    window.draft = "half a sentence";
  });
  await app.evaluate(({ BrowserWindow }) => {
    const [window] = BrowserWindow.getAllWindows();
    window?.close();
    // As on a screen that is unplugged while the window is hidden.
    window?.setBounds({ x: 9000 });
  });
  await expect.poll(isVisible).toBe(false);

  execFileSync(
    createRequire(import.meta.url)("electron"),
    [".", `--user-data-dir=${userDataDir}`],
    { timeout: 10_000 },
  );
  await expect.poll(isVisible).toBe(true);
  expect(app.windows()).toHaveLength(1);
  expect(await page.evaluate(() => window.draft)).toBe("half a sentence");
  const left = () =>
    app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.getBounds().x);
  await expect.poll(left).toBeLessThan(9000);
});

test("links never take the window away from the client", async () => {
  const { page } = client;
  const follow = (href: string) =>
    page.evaluate((href) => {
      const link = document.createElement("a");
      link.href = href;
      document.body.append(link);
      link.click();
      link.remove();
    }, href);
  const home = page.url();

  await follow("/feed/abc");
  await follow("javascript:document.write('gone')");
  expect(await addressOpenedBy(client, () => follow("https://example.com/"))).toBe(
    "https://example.com/",
  );
  const leave = () => page.evaluate("void (location.href = 'https://example.com/left')");
  expect(await addressOpenedBy(client, leave)).toBe("https://example.com/left");
  expect(page.url()).toBe(home);
  expect(await page.evaluate(() => window.draft)).toBe("half a sentence");
});

test("no script in the page reads files of this computer, nor does one that it starts", async () => {
  const refused = await client.page.evaluate(
    () =>
      new Promise((resolve) => {
        const directives: string[] = [];
        document.addEventListener("securitypolicyviolation", ({ effectiveDirective }) => {
          if (directives.push(effectiveDirective) === 2) resolve(directives.sort());
        });
        fetch(location.href).catch(() => {});
        new Worker(location.href);
      }),
  );
  expect(refused).toEqual(["connect-src", "worker-src"]);
});

test("a right click offers what can be done there, in the client's language", async () => {
  const { app, page } = client;
  await page.evaluate(() => {
    const [field, link] = [document.createElement("input"), document.createElement("a")];
    field.value = "half a sentence";
    link.href = "https://example.com/";
    link.textContent = "Example";
    document.body.prepend(field, link);
  });
  const menus = await app.evaluateHandle(({ Menu }) => {
    const opened: string[][] = [];
    Menu.prototype.popup = function () {
      opened.unshift(this.items.map(({ label }) => label));
    };
    return opened;
  });
  const offered = () => menus.evaluate(([latest]) => latest);

  await page.locator("body > input").click({ button: "right" });
  await expect.poll(offered).toEqual(["粘贴", "全选"]);
  await page.locator("body > input").selectText();
  await page.locator("body > input").click({ button: "right" });
  await expect.poll(offered).toEqual(["剪切", "复制", "粘贴", "全选"]);
  await page.locator("body > a").click({ button: "right" });
  await expect.poll(offered).toContain("复制链接地址");
});

test("the stored theme and language hold from the first frame on", async () => {
  const { page } = client;
  await page.evaluate(() => {
    localStorage.setItem("zavik.desktop.themePreference", "dark");
    localStorage.setItem("zavik.desktop.locale", "en");
  });
  await page.addInitScript(() => {
    // Before the interface's own code has run.
    document.addEventListener("readystatechange", () => {
      sessionStorage.firstTheme ??= document.documentElement.className;
    });
  });
  await page.reload();
  await page.getByRole("heading", { name: "Sign in to start chatting" }).waitFor();
  expect(await page.evaluate(() => sessionStorage.firstTheme)).toBe("dark");
  expect(await page.locator("html").getAttribute("lang")).toBe("en");
  const menus = () =>
    client.app.evaluate(({ Menu }) => Menu.getApplicationMenu()?.items.map(({ label }) => label));
  await expect.poll(menus).toEqual(["Zavik Feed", "Edit", "Window"]);
});

async function openDetails(address: string) {
  const { app, page } = client;
  const [details] = await Promise.all([
    app.waitForEvent("window"),
    page.evaluate((address) => window.api.openDetailsInApp(address), address),
  ]);
  return details;
}

test("a page of the web site that did not open can be loaded again", async () => {
  await client.app.evaluate(({ dialog }) => {
    const { createServer } = process.getBuiltinModule("node:http");
    // The web site is back by the time the user answers.
    dialog.showMessageBox = () =>
      new Promise((answer) => {
        const website = createServer((_request, reply) => reply.end("<title>Invoice</title>"));
        website.listen(7780, "127.0.0.1", () => answer({ response: 0, checkboxChecked: false }));
      });
  });
  const details = await openDetails("http://127.0.0.1:7780/");
  await expect.poll(() => details.title()).toBe("Invoice");
  await details.close();
});

test("whoever signs in finds no sign-in of somebody else on the web site", async () => {
  const website = "http://localhost:3000/help";
  const before = await openDetails(website);
  await before.evaluate(() => {
    // biome-ignore lint/suspicious/noDocumentCookie: as the web site does
    document.cookie = "session=linyue; max-age=99999";
  });
  const closed = before.waitForEvent("close");
  await signIn(client, "chenmo");
  await closed;
  const after = await openDetails(website);
  expect(await after.evaluate(() => document.cookie)).toBe("");
  await after.close();
});

test("a quit asks for the other windows first, and stays whole when one of them does", async () => {
  const { app, page } = client;
  const details = await openDetails("http://localhost:3000/help");
  await details.evaluate(() => addEventListener("beforeunload", (event) => event.preventDefault()));
  const question = await app.evaluateHandle(({ dialog }) => ({
    asked: new Promise<void>((resolve) => {
      dialog.showMessageBoxSync = () => {
        resolve();
        return 1;
      };
    }),
  }));
  await page.evaluate(() => void window.api.quit());
  await question.evaluate(({ asked }) => asked);
  expect(await isVisible()).toBe(true);
  expect(app.windows()).toHaveLength(2);
  await app.evaluate(({ dialog }) => {
    dialog.showMessageBoxSync = () => 0;
  });
});

test("the page hears of the quit before it goes, and whoever starts the client then gets it", async () => {
  const { app, page } = client;
  const startsAgain = app.waitForEvent("console", (message) => message.text() === "starts again");
  const appImage = join(mkdtempSync(join(tmpdir(), "installed-")), "Zavik Feed.AppImage");
  writeFileSync(appImage, '#!/bin/sh\ntouch "$0.started"', { mode: 0o755 });
  await app.evaluate(({ app }, appImage) => {
    app.relaunch = () => console.log("starts again");
    app.once("will-quit", () => {
      app.emit("second-instance");
      Object.defineProperty(app, "isPackaged", { value: true });
      process.env.APPIMAGE = appImage;
      app.emit("second-instance");
    });
  }, appImage);
  const told = page.waitForEvent("console", (message) => message.text() === "quitting");
  await page.evaluate(() => {
    window.api.meetingRecording.onAppQuit(() => console.log("quitting"));
  });
  const ended = app.waitForEvent("close");
  await page.evaluate(() => void window.api.quit());
  await told;
  await startsAgain;
  await ended;
  await expect.poll(() => existsSync(`${appImage}.started`)).toBe(true);
});

test("a crashed page is loaded anew; one that crashes again at once waits for the user", async () => {
  await startAgain(client);
  // Before that, there is nothing to be loaded anew.
  await client.page.getByRole("main").waitFor();
  const asked = await client.app.evaluate(async ({ BrowserWindow, dialog }) => {
    const [window] = BrowserWindow.getAllWindows();
    window?.show();
    let questions = 0;
    dialog.showMessageBox = async () => {
      questions += 1;
      return { response: 0, checkboxChecked: false };
    };
    const askedSoFar: number[] = [];
    for (const _crash of [1, 2]) {
      // The page before it may only just be finished.
      const loaded = new Promise<void>((resolve) =>
        window?.webContents.once("render-process-gone", () =>
          window.webContents.once("did-finish-load", resolve),
        ),
      );
      window?.webContents.forcefullyCrashRenderer();
      await loaded;
      askedSoFar.push(questions);
    }
    return askedSoFar;
  });
  expect(asked).toEqual([0, 1]);
});
