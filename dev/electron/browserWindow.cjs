const { EventEmitter } = require("node:events");
const path = require("node:path");
const { pathToFileURL } = require("node:url");
const { app } = require("./app.cjs");
const { closeTarget, inExtension, openWindow } = require("./chromium.cjs");
const { preventable } = require("./event.cjs");
const { WebContents } = require("./webContents.cjs");

let lastId = 0;

class BrowserWindow extends EventEmitter {
  id = ++lastId;
  #opening;
  #visible = false;
  #minimized = false;
  #destroyed = false;

  constructor({ width = 800, height = 600, show = true, webPreferences = {} } = {}) {
    super();
    this.#visible = show;
    this.#opening = openWindow(width, height);
    this.webContents = new WebContents(this, webPreferences.preload, this.#opening);
    this.webContents.once("did-finish-load", () => this.emit("ready-to-show"));
    app.windows.add(this);
    app.emit("browser-window-created", {}, this);
  }

  static getAllWindows() {
    return [...app.windows];
  }

  static fromWebContents(contents) {
    return BrowserWindow.getAllWindows().find((window) => window.webContents === contents) ?? null;
  }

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
    this.#update({ state: "minimized" });
  }

  minimize() {
    this.#minimized = true;
    this.#update({ state: "minimized" });
  }

  restore() {
    this.#minimized = false;
    this.#update({ state: "normal" });
  }

  async focus() {
    await this.#update({ focused: true });
    this.webContents.command("Page.bringToFront");
  }

  isVisible() {
    return this.#visible;
  }

  isMinimized() {
    return this.#minimized;
  }

  isDestroyed() {
    return this.#destroyed;
  }

  /** What the user did with the window's own buttons. */
  visibilityChanged(isVisible) {
    if (isVisible) this.#visible = true;
    this.#minimized = !isVisible && this.#visible;
  }

  setBackgroundColor() {}

  close() {
    this.closeUnlessPrevented();
  }

  async closeUnlessPrevented() {
    if (this.#destroyed) return true;
    const event = preventable();
    this.emit("close", event);
    if (event.defaultPrevented || (await this.webContents.isHeldOpen())) return false;
    this.destroy();
    return true;
  }

  destroy() {
    closeTarget(this.webContents.targetId);
    this.forget();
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

module.exports = { BrowserWindow };
