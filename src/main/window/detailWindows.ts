import { type BrowserWindow, dialog, type Event, session } from "electron";
import { isServiceHost } from "@/bridge/serviceAddresses";
import { inLanguage } from "../language";
import { openExternalLink } from "../links";
import { bringForward, newWindow, offerReload } from "./newWindow";

/** What Chromium says of an address that turns out to be a download, or belongs in the browser. */
const GIVEN_UP = -3;

const detailWindows = new Set<BrowserWindow>();

/** What the web site keeps, its sign-in above all, apart from what the client's own page keeps. */
const partition = "persist:details";

export const detailSession = () => session.fromPartition(partition);

/** Detail windows show the service's web site and what runs on this computer. */
export function isAllowedDetailUrl(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { protocol, hostname } = new URL(url);
  if (protocol !== "http:" && protocol !== "https:") return false;
  return hostname === "127.0.0.1" || hostname === "localhost" || isServiceHost(hostname);
}

/**
 * Opens a page of the web site in a window of its own, once for each address. The page has no
 * access to the host.
 */
export async function openDetailsInApp(url: string): Promise<void> {
  if (!isAllowedDetailUrl(url)) throw new Error(`Blocked details URL: ${url}`);
  if (process.env.ZAVIK_DESKTOP_EXTERNAL_DETAILS === "1") {
    await openExternalLink(url);
    return;
  }

  const address = new URL(url).href;
  for (const window of detailWindows) {
    if (window.webContents.getURL() !== address) continue;
    bringForward(window);
    return;
  }

  const window = newWindow({
    width: 1080,
    height: 760,
    minWidth: 720,
    minHeight: 480,
    webPreferences: { partition },
  });
  detailWindows.add(window);
  window.on("closed", () => detailWindows.delete(window));

  const { webContents } = window;
  webContents.setWindowOpenHandler((request) => {
    void openExternalLink(request.url);
    return { action: "deny" };
  });
  // Whatever leads out of the service belongs in the browser, with its address to be seen.
  const leave = (event: Event<{ url: string; isMainFrame: boolean }>) => {
    if (!event.isMainFrame || isAllowedDetailUrl(event.url)) return;
    event.preventDefault();
    void openExternalLink(event.url);
  };
  webContents.on("will-navigate", leave);
  webContents.on("will-redirect", leave);
  webContents.on("will-prevent-unload", (event) => {
    if (leavesUnsavedWork(window)) event.preventDefault();
  });
  webContents.on("did-fail-load", (_event, error, reason, _address, isMainFrame) => {
    if (isMainFrame && error !== GIVEN_UP) void offerReload(window, reason);
  });
  webContents.on("render-process-gone", (_event, { reason }) => void offerReload(window, reason));
  window.loadURL(address);
}

const closes = (window: BrowserWindow) =>
  new Promise<boolean>((resolve) => {
    window.once("closed", () => resolve(true));
    window.webContents.once("will-prevent-unload", (event) => {
      if (!event.defaultPrevented) resolve(false);
    });
    window.close();
  });

/**
 * Closes them one after another until the user wants to stay with one. Answers whether all are gone,
 * or null when there were none.
 */
export function closeDetailWindows(): Promise<boolean> | null {
  if (detailWindows.size === 0) return null;
  return (async () => {
    for (const window of detailWindows) if (!(await closes(window))) return false;
    return true;
  })();
}

/**
 * The web site must not take the next person for this one. Comes with every sign-out, and with every
 * sign-in, since the end of the client may have cut the last one off.
 */
export async function forgetDetails(): Promise<void> {
  await closeDetailWindows();
  await detailSession().clearData();
}

/** A page with unsaved work would otherwise keep its window open, and the client, without a word. */
function leavesUnsavedWork(window: BrowserWindow) {
  const leave = dialog.showMessageBoxSync(window, {
    type: "question",
    message: inLanguage(
      "页面上有未保存的内容，仍要离开吗？",
      "This page has unsaved changes. Leave anyway?",
    ),
    buttons: [inLanguage("离开", "Leave"), inLanguage("留下", "Stay")],
    cancelId: 1,
  });
  return leave === 0;
}
