const { EventEmitter, once } = require("node:events");
const path = require("node:path");
const { pathToFileURL } = require("node:url");
const { app } = require("./app.cjs");
const { closeTarget, inExtension, openWindow } = require("./chromium.cjs");
const { preventable } = require("./event.cjs");
const { WebContents } = require("./webContents.cjs");

/** Whatever the real one is like. */
const workArea = { x: 0, y: 0, width: 1600, height: 1000 };

let lastId = 0;

class BrowserWindow extends EventEmitter {
  id = ++lastId;
  #bounds;
  #opening;
  #visible = false;
  #minimized = false;
  #destroyed = false;
  #closed = once(this, "closed");

  constructor({ width = 800, height = 600, show = true, ...options } = {}) {
    super();
    this.#visible = show;
    this.#bounds = { x: 0, y: 0, width, height };
    this.#opening = openWindow(width, height);
    this.webContents = new WebContents(this, options.webPreferences?.preload, this.#opening);
    if (options.backgroundColor) this.setBackgroundColor(options.backgroundColor);
    // The worst of all systems: on Wayland a hidden window may never be ready, and elsewhere it is so
    // again with every new page.
    this.webContents.once("did-finish-load", () => {
      this.webContents.on("did-finish-load", () => this.emit("ready-to-show"));
    });
    app.windows.add(this);
    app.emit("browser-window-created", {}, this);
  }

  static getAllWindows = () => [...app.windows];
  static fromWebContents = (contents) => contents.window;

  isVisible = () => this.#visible;
  isMinimized = () => this.#minimized;
  isFullScreen = () => false;
  isDestroyed = () => this.#destroyed;

  loadURL(url) {
    return this.webContents.loadURL(url);
  }

  loadFile(file, { hash = "", search = "" } = {}) {
    return this.loadURL(Object.assign(pathToFileURL(path.resolve(file)), { hash, search }).href);
  }

  /** Hidden windows are minimised, so that the user finds them again. */
  async #update(state) {
    const { windowId } = await this.#opening;
    if (this.#destroyed) return;
    await inExtension(`chrome.windows.update(${windowId}, ${JSON.stringify(state)})`);
  }

  show() {
    this.#visible = true;
    this.restore();
  }

  hide() {
    this.#visible = false;
    void this.#update({ state: "minimized" });
  }

  minimize() {
    this.#minimized = true;
    void this.#update({ state: "minimized" });
  }

  restore() {
    this.#minimized = false;
    void this.#update({ state: "normal" });
  }

  async focus() {
    await this.#update({ focused: true });
    this.webContents.command("Page.bringToFront");
  }

  getBounds = () => this.#bounds;

  setBounds(bounds) {
    Object.assign(this.#bounds, bounds);
    const { x: left, y: top, width, height } = this.#bounds;
    // Chromium refuses to put a window where there is no screen.
    this.#update({ left, top, width, height }).catch(() => {});
  }

  center() {
    const { width, height } = this.#bounds;
    this.setBounds({ x: (workArea.width - width) / 2, y: (workArea.height - height) / 2 });
  }

  /** What the user did with the window's own buttons. */
  visibilityChanged(isVisible) {
    if (isVisible) this.#visible = true;
    this.#minimized = !isVisible && this.#visible;
  }

  /** Takes colours as `#rrggbb`. */
  setBackgroundColor(text) {
    const [r, g, b] = text.match(/\w\w/g).map((part) => Number.parseInt(part, 16));
    const color = { r, g, b };
    this.webContents.command("Emulation.setDefaultBackgroundColorOverride", { color });
  }

  close() {
    void this.closeUnlessPrevented();
  }

  async closeUnlessPrevented() {
    if (this.#destroyed) return true;
    const event = preventable();
    this.emit("close", event);
    if (event.defaultPrevented || (await this.webContents.isHeldOpen())) return false;
    // A page stores what was typed last while it is left.
    closeTarget((await this.#opening).targetId);
    await this.#closed;
    return true;
  }

  /** The window is gone, whoever closed it. */
  forget() {
    if (this.#destroyed) return;
    this.#destroyed = true;
    this.emit("closed");
    this.webContents.emit("destroyed");
    app.windowClosed(this);
  }

  setTitleBarOverlay() {}
  setWindowButtonPosition() {}
}

const screen = { getDisplayMatching: () => ({ workArea }) };

module.exports = { BrowserWindow, screen };
