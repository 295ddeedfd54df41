const { spawn } = require("node:child_process");
const { accessSync, constants, existsSync, mkdirSync, writeFileSync } = require("node:fs");
const path = require("node:path");
const { createInterface } = require("node:readline");
const { connect } = require("./protocol.cjs");

const { DEV_HEADLESS, DISPLAY, WAYLAND_DISPLAY } = process.env;
const hasDisplay = !DEV_HEADLESS && Boolean(DISPLAY || WAYLAND_DISPLAY);

function findChromium() {
  const folders = (process.env.PATH ?? "").split(path.delimiter);
  const candidates = ["chromium", "chromium-browser"].flatMap((name) =>
    folders.map((folder) => path.join(folder, name)),
  );
  for (const candidate of candidates) {
    try {
      accessSync(candidate, constants.X_OK);
      return candidate;
    } catch {}
  }
  const fetched = require("playwright-core").chromium.executablePath();
  if (existsSync(fetched)) return fetched;
  throw new Error("Chromium is not installed, and nothing else can draw the windows.");
}

/** Only read before the first start: no bubbles over our pages. */
function writeFirstPreferences(profile) {
  const file = path.join(profile, "Default/Preferences");
  if (existsSync(file)) return;
  mkdirSync(path.dirname(file), { recursive: true });
  const preferences = {
    credentials_enable_service: false,
    download_bubble: { partial_view_enabled: false },
    translate: { enabled: false },
  };
  writeFileSync(file, JSON.stringify(preferences));
}

function flagsFor(profile, debuggingPort) {
  const flags = [
    `--user-data-dir=${profile}`,
    "--remote-debugging-pipe",
    "--no-startup-window",
    `--load-extension=${path.join(__dirname, "extension")}`,
    "--allow-file-access-from-files", // for module scripts of a file: page
    "--autoplay-policy=no-user-gesture-required",
    "--no-first-run", // without it the first preferences are dropped
    "--no-default-browser-check",
    "--hide-crash-restore-bubble",
    "--password-store=basic", // the profile holds no secrets; a locked keyring would ask
    "--use-mock-keychain", // the same on macOS
    "--disable-features=MediaRouter", // macOS would ask whether others may connect to it
    "--disable-infobars", // Chrome for Testing says above each page what it is for
    "--js-flags=--no-enable-lazy-source-positions", // else one early Error parses all scripts again
    "--disable-background-networking",
    "--disable-component-update",
    "--disable-sync",
    ...process.argv.filter((argument) => argument.startsWith("--proxy-")),
  ];
  if (debuggingPort !== undefined) flags.push(`--remote-debugging-port=${debuggingPort}`);
  if (process.getuid?.() === 0 || process.argv.includes("--no-sandbox")) {
    flags.push("--no-sandbox", "--test-type");
  }
  if (process.env.DEV_COLOR_SCHEME === "dark") flags.push("--force-dark-mode");
  if (!hasDisplay) {
    flags.push("--headless", "--screen-info={1600x1000}");
    // macOS takes these windows for covered ones, whose pages may rest.
    flags.push("--disable-backgrounding-occluded-windows");
    // Where nobody watches, nobody speaks either: the microphone hears a beep.
    flags.push("--use-fake-device-for-media-stream");
  }
  return flags;
}

let child;
let browser;
let extension;
let takeWindow = null;
let lastWindow = Promise.resolve();
const guests = new Set();

/** Starts Chromium without a window; `debuggingPort` is given when others will connect too. */
async function start(userData, debuggingPort, onClosed) {
  const profile = path.join(userData, "chromium");
  writeFirstPreferences(profile);
  child = spawn(findChromium(), flagsFor(profile, debuggingPort), {
    detached: true, // Ctrl+C in the terminal is for the host, which then ends Chromium
    stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
  });
  const complaints = [];
  createInterface({ input: child.stderr }).on("line", (line) => {
    // Playwright waits for this line, which names the address at which it can connect.
    if (line.startsWith("DevTools listening on")) console.error(line);
    else if (!extension) complaints.push(line);
  });
  const { startSession, endSession } = connect(child.stdio[3], child.stdio[4]);
  browser = startSession(undefined);
  browser.on("closed", onClosed);
  browser.on("Target.detachedFromTarget", ({ sessionId }) => endSession(sessionId));

  const extensionStarted = new Promise((resolve, reject) => {
    child.on("close", () =>
      reject(new Error(`Chromium does not start.\n${complaints.join("\n")}`)),
    );
    browser.on("Target.attachedToTarget", ({ sessionId, targetInfo }) => {
      const session = startSession(sessionId);
      if (targetInfo.type === "page" && takeWindow && !targetInfo.openerId) {
        takeWindow({ session, targetId: targetInfo.targetId });
        takeWindow = null;
        return;
      }
      // A target that waits must go on before it is closed, or its opener hangs.
      session.send("Runtime.runIfWaitingForDebugger").catch(() => {});
      const isGuest = guests.has(targetInfo.browserContextId);
      if (targetInfo.type === "page" && !isGuest) closeTarget(targetInfo.targetId);
      if (targetInfo.url.startsWith("chrome-extension:")) resolve(session);
    });
  });
  for (const name of ["clipboard-read", "clipboard-write", "microphone", "notifications"]) {
    tell("Browser.setPermission", { permission: { name }, setting: "granted" });
  }
  tell("Target.setAutoAttach", {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
  });
  extension = await extensionStarted;
  // From the second start on it counts as activated before it can do anything.
  const isReady = `self.serviceWorker?.state === "activated" && "windows" in (self.chrome ?? {})`;
  while (!(await inExtension(isReady))) {}
}

/** Opens a window that has no page yet and waits for `Runtime.runIfWaitingForDebugger`. */
function openWindow(width, height) {
  const open = async () => {
    const target = new Promise((resolve) => {
      takeWindow = resolve;
    });
    // Only an extension makes windows without an address bar.
    const options = JSON.stringify({ type: "popup", url: "no-page", width, height });
    const { windowId, tabId } = await inExtension(
      `chrome.windows.create(${options}).then(({ id, tabs }) => ({ windowId: id, tabId: tabs[0].id }))`,
    );
    return { ...(await target), windowId, tabId };
  };
  lastWindow = lastWindow.then(open, open);
  return lastWindow;
}

/** Opens a page outside the client's profile, in a browser window of its own. */
async function openGuestPage(url) {
  const { browserContextId } = await browser.send("Target.createBrowserContext");
  guests.add(browserContextId);
  await browser.send("Target.createTarget", { url, browserContextId, newWindow: true });
}

const clearCookies = () => browser.send("Storage.clearCookies");

async function stop() {
  if (!browser || child.exitCode !== null) return;
  const ended = new Promise((resolve) => child.once("exit", resolve));
  // A busy disk takes its time.
  const late = setTimeout(() => child.kill("SIGKILL"), 60_000);
  // Chromium ends without waiting for its process that writes what pages have stored. That one answers
  // this once it has written.
  const nothing = { origin: "https://host.invalid", storageTypes: "local_storage" };
  try {
    await extension?.send("Storage.clearDataForOrigin", nothing);
  } catch {}
  tell("Browser.close");
  await ended;
  clearTimeout(late);
}

/** Runs a script in our extension, which can do what the protocol cannot. */
async function inExtension(expression) {
  const options = { expression, awaitPromise: true, returnByValue: true };
  const { result, exceptionDetails } = await extension.send("Runtime.evaluate", options);
  if (exceptionDetails) throw new Error(exceptionDetails.exception.description);
  return result.value;
}

/** Sends a command whose outcome changes nothing. */
function tell(method, params) {
  browser.send(method, params).catch(() => {});
}

function closeTarget(targetId) {
  tell("Target.closeTarget", { targetId });
}

module.exports = {
  clearCookies,
  closeTarget,
  hasDisplay,
  inExtension,
  openGuestPage,
  openWindow,
  start,
  stop,
};
