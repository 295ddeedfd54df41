const { spawn } = require("node:child_process");
const { EventEmitter } = require("node:events");
const { existsSync, readFileSync } = require("node:fs");
const os = require("node:os");
const path = require("node:path");
const chromium = require("./chromium.cjs");
const { preventable } = require("./event.cjs");
const { notifyFirstInstance, takeLock } = require("./instanceLock.cjs");

const home = os.homedir();
const appData = process.env.XDG_CONFIG_HOME || path.join(home, ".config");

const switches = new Map(
  process.argv
    .filter((argument) => argument.startsWith("--"))
    .map((argument) => {
      const [name, ...value] = argument.slice(2).split("=");
      return [name, value.join("=")];
    }),
);

class App extends EventEmitter {
  isPackaged = false;
  windows = new Set();

  commandLine = {
    // Playwright passes switches meant for Electron; one would turn our extension off.
    appendSwitch() {},
    hasSwitch: (name) => switches.has(name),
    getSwitchValue: (name) => switches.get(name) ?? "",
  };

  #package = {};
  #folder = "";
  #paths = {
    home,
    appData,
    temp: os.tmpdir(),
    exe: process.execPath,
    desktop: path.join(home, "Desktop"),
    documents: path.join(home, "Documents"),
    downloads: path.join(home, "Downloads"),
  };
  #badgeCount = 0;
  #isReady = false;
  #isFirstInstance = false;
  #notifying = null;
  #quitting = false;
  #startsAgain = false;
  #setReady;
  #ready = new Promise((resolve) => {
    this.#setReady = resolve;
  });

  getAppPath = () => this.#folder;
  getBadgeCount = () => this.#badgeCount;
  getName = () => this.#package.productName ?? this.#package.name;
  getVersion = () => this.#package.version;
  isReady = () => this.#isReady;
  setAppUserModelId = () => {};
  whenReady = () => this.#ready;

  /**
   * Starts the package that the host script belongs to, so that Chromium starts while the script
   * loads. One instance alone can use the data folder.
   */
  async start(entry) {
    this.#folder = entry;
    while (!existsSync(path.join(this.#folder, "package.json"))) {
      if (this.#folder === "/") throw new Error(`${entry} belongs to no package.`);
      this.#folder = path.dirname(this.#folder);
    }
    this.#package = JSON.parse(readFileSync(path.join(this.#folder, "package.json"), "utf8"));
    const userData = path.resolve(
      switches.get("user-data-dir") || path.join(appData, this.getName()),
    );
    this.#paths.userData = userData;

    this.#isFirstInstance = takeLock(userData, async (argv, cwd) => {
      // During the start-up this would make a second window.
      await this.#ready;
      setImmediate(() => this.emit("second-instance", {}, argv, cwd));
    });
    if (!this.#isFirstInstance) return;
    try {
      const debuggingPort = switches.get("remote-debugging-port");
      await chromium.start(userData, debuggingPort, () => this.#chromiumEnded());
    } catch (error) {
      console.error(error.message);
      process.exit(1);
    }
    this.#isReady = true;
    this.emit("ready", {}, {});
    this.#setReady();
  }

  #chromiumEnded() {
    if (this.#quitting) return;
    for (const window of this.windows) window.forget();
  }

  getPath(name) {
    if (!(name in this.#paths)) throw new Error(`Failed to get '${name}' path`);
    return this.#paths[name];
  }

  setBadgeCount(count) {
    this.#badgeCount = count;
    return true;
  }

  requestSingleInstanceLock() {
    if (!this.#isFirstInstance) this.#notifying = notifyFirstInstance(this.#paths.userData);
    return this.#isFirstInstance;
  }

  async quit() {
    if (this.#quitting) return;
    const event = preventable();
    this.emit("before-quit", event);
    if (event.defaultPrevented) return;
    this.#quitting = true;
    for (const window of this.windows) {
      if (await window.closeUnlessPrevented()) continue;
      this.#quitting = false;
      return;
    }
    const leaving = preventable();
    this.emit("will-quit", leaving);
    if (leaving.defaultPrevented) this.#quitting = false;
    else await this.exit();
  }

  relaunch() {
    this.#startsAgain = true;
  }

  async exit(code = 0) {
    this.#quitting = true;
    await this.#notifying;
    await chromium.stop();
    this.emit("quit", {}, code);
    const [program, ...args] = process.argv;
    if (this.#startsAgain) spawn(program, args, { detached: true, stdio: "ignore" });
    process.exit(code);
  }

  /** Called by each window that has closed. */
  windowClosed(window) {
    this.windows.delete(window);
    if (this.windows.size > 0 || this.#quitting) return;
    if (!this.emit("window-all-closed")) void this.quit();
  }
}

const app = new App();
process.on("SIGINT", () => app.quit());
process.on("SIGTERM", () => app.quit());

module.exports = { app };
