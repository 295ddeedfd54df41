const { EventEmitter, once } = require("node:events");
const { inExtension } = require("./chromium.cjs");
const { fromText, toText } = require("./copy.cjs");
const { preventable } = require("./event.cjs");
const { answer, ipcMain } = require("./ipcMain.cjs");
const { Menu } = require("./menu.cjs");
const { pageScript } = require("./pageScript.cjs");

const zoomStep = 1.2;
const buttonsLeft = process.env.DEV_BUTTONS_LEFT;
let lastId = 0;

/** Runs in the page: whether one of its own listeners would keep it from being closed. */
function holdsWindowOpen() {
  const event = document.createEvent("BeforeUnloadEvent");
  event.initEvent("beforeunload", false, true);
  return !dispatchEvent(event) || event.returnValue !== "";
}

/** Tells by the head of a reply whether the page gets the picture. */
let judgePicture = (_reply, answer) => answer({});

/** Of what pages get, the client judges pictures alone. Its own replies do not come by here. */
function onHeadersReceived(_filter, judge = judgePicture) {
  judgePicture = judge;
}

/** The page of a window. */
class WebContents extends EventEmitter {
  id = ++lastId;
  targetId = "";
  mainFrame = { url: "", parent: null };
  window;
  #session;
  #tabId;
  #opened;
  #firstLoad = once(this, "did-finish-load");
  /** The page is on its way to another one, or loads anew. */
  #isLeaving = false;
  #isCrashed = false;
  #zoomLevel = 0;
  #openHandler = () => {};

  close = () => this.window.close();
  forcefullyCrashRenderer = () => void this.command("Page.crash").catch(() => {});
  getURL = () => this.mainFrame.url;
  getZoomFactor = () => zoomStep ** this.#zoomLevel;
  getZoomLevel = () => this.#zoomLevel;
  isCrashed = () => this.#isCrashed;
  isDestroyed = () => this.window.isDestroyed();
  reload = () => this.command("Page.reload");

  /** `opening` resolves with the target, still waiting, that Chromium made for the window. */
  constructor(window, preloadFile, opening) {
    super();
    this.window = window;
    this.#opened = opening.then((target) => this.#open(target, preloadFile));
  }

  async #open({ session, tabId, targetId }, preloadFile) {
    this.#session = session;
    this.#tabId = tabId;
    this.targetId = targetId;
    session.on("closed", () => this.window.forget());
    session.on("Runtime.bindingCalled", ({ payload }) => this.#onMessage(...JSON.parse(payload)));
    session.on("Fetch.requestPaused", (paused) => {
      if (paused.resourceType === "Image") this.#onPicture(paused);
      else this.#onQuestion(paused);
    });
    session.on("Page.frameStartedNavigating", ({ frameId }) => {
      if (frameId === targetId) this.#isLeaving = true;
    });
    session.on("Page.frameStoppedLoading", ({ frameId }) => {
      if (frameId === targetId) this.#isLeaving = false;
    });
    session.on("Page.frameNavigated", ({ frame }) => {
      if (frame.id === targetId) this.#onNavigated(frame);
    });
    session.on("Page.navigatedWithinDocument", ({ frameId, url }) => {
      if (frameId === targetId) this.mainFrame.url = url;
    });
    session.on("Page.loadEventFired", () => this.#onLoaded());
    session.on("Inspector.targetCrashed", () => {
      this.#isCrashed = true;
      this.emit("render-process-gone", {}, { reason: "crashed" });
    });
    session.on("Inspector.targetReloadedAfterCrash", () => {
      this.#isCrashed = false;
    });
    session.on("Page.javascriptDialogOpening", ({ type }) => {
      if (type === "beforeunload") this.#onLeave();
    });
    if (buttonsLeft) this.#placeButtons(session);
    // Without Page.enable before it, the script would silently never run.
    await Promise.all([
      session.send("Inspector.enable"),
      session.send("Page.enable"),
      session.send("Runtime.enable"),
      session.send("Runtime.addBinding", { name: "__toHost" }),
      session.send("Fetch.enable", {
        patterns: [
          { urlPattern: "https://host.invalid/*" },
          { urlPattern: "http*", resourceType: "Image", requestStage: "Response" },
        ],
      }),
      session.send("Page.addScriptToEvaluateOnNewDocument", { source: pageScript(preloadFile) }),
      session.send("Runtime.runIfWaitingForDebugger"),
    ]);
  }

  /** Chromium knows no window buttons: style sheets that ask for their place get it here. */
  #placeButtons(session) {
    const place = `:root {
      --titlebar-area-x: ${buttonsLeft}px;
      --titlebar-area-width: calc(100vw - ${buttonsLeft}px);
    }`;
    session.on("CSS.styleSheetAdded", async ({ header: { styleSheetId } }) => {
      const sheet = await session.send("CSS.getStyleSheetText", { styleSheetId });
      if (!sheet.text.includes("env(titlebar-")) return;
      const text = sheet.text.replaceAll("env(titlebar-", "var(--titlebar-") + place;
      await session.send("CSS.setStyleSheetText", { styleSheetId, text });
    });
    session.send("DOM.enable");
    session.send("CSS.enable");
  }

  /** Sends a command to the page as soon as there is one. */
  async command(method, params) {
    await this.#opened;
    return this.#session.send(method, params);
  }

  async loadURL(url) {
    this.mainFrame.url = url;
    const loaded = once(this, "did-finish-load");
    const { errorText, loaderId } = await this.command("Page.navigate", { url });
    if (errorText) {
      const isGivenUp = errorText === "net::ERR_ABORTED";
      if (!isGivenUp) await loaded; // a page of Chromium's that tells of the failure
      this.emit("did-fail-load", {}, isGivenUp ? -3 : -2, errorText, url, true);
      throw new Error(`${errorText} loading '${url}'`);
    }
    if (loaderId) await loaded;
  }

  setWindowOpenHandler(handler) {
    this.#openHandler = handler;
  }

  setZoomLevel(level) {
    this.#zoomLevel = level;
    void this.#applyZoom();
  }

  setZoomFactor(factor) {
    this.setZoomLevel(Math.log(factor) / Math.log(zoomStep));
  }

  async #applyZoom() {
    await this.#opened;
    await inExtension(
      `chrome.tabs.setZoomSettings(${this.#tabId}, { scope: "per-tab" })
        .then(() => chrome.tabs.setZoom(${this.#tabId}, ${this.getZoomFactor()}))`,
    );
  }

  async #evaluate(expression, options) {
    const result = await this.command("Runtime.evaluate", { expression, ...options });
    if (result.exceptionDetails) {
      const { exception, text } = result.exceptionDetails;
      throw new Error(exception?.description ?? text);
    }
    return result.result.value;
  }

  async executeJavaScript(code, userGesture = false) {
    await this.#firstLoad;
    return this.#evaluate(code, { awaitPromise: true, returnByValue: true, userGesture });
  }

  send(channel, ...args) {
    const text = JSON.stringify(toText(args));
    this.#evaluate(`window.__fromHost?.event(${JSON.stringify(channel)}, ${text})`).catch(() => {});
  }

  /** Whether the page stays. By the time it answers, it has handled every earlier event. */
  async isHeldOpen() {
    if (!this.#session) return false;
    const held = await Promise.race([
      this.#evaluate(`(${holdsWindowOpen})()`).catch(() => false),
      new Promise((resolve) => setTimeout(resolve, 5000, false)), // from a page that hangs
    ]);
    const event = preventable();
    if (held) this.emit("will-prevent-unload", event);
    return held && !event.defaultPrevented;
  }

  #onNavigated({ url, urlFragment = "" }) {
    this.mainFrame.url = url + urlFragment;
    if (this.#zoomLevel !== 0) void this.#applyZoom();
    this.emit("did-navigate", {}, this.mainFrame.url);
  }

  #onLoaded() {
    this.#isLeaving = false;
    // Chromium asks before closing only when the page has been used.
    this.#evaluate("0", { userGesture: true }).catch(() => {});
    this.command("Page.resetNavigationHistory").catch(() => {});
    this.emit("did-finish-load");
  }

  /** Chromium asks whether the page may go: to another page or by a reload yes, else its window closes. */
  #onLeave() {
    const accept = this.#isLeaving;
    this.command("Page.handleJavaScriptDialog", { accept }).catch(() => {});
    if (!accept) this.window.close();
  }

  /** The page waits for the answer. */
  #onQuestion({ requestId, request }) {
    const { event: name, details } = JSON.parse(request.postData);
    const event = preventable(details);
    this.emit(name, event, name === "will-navigate" ? details.url : details);
    if (name === "will-navigate" && !event.defaultPrevented) this.#isLeaving = true;
    void this.command("Fetch.fulfillRequest", {
      requestId,
      responseCode: 200,
      responseHeaders: [{ name: "access-control-allow-origin", value: "*" }],
      body: Buffer.from(event.defaultPrevented ? "prevented" : "").toString("base64"),
    });
  }

  #onPicture({ requestId, request, responseHeaders = [] }) {
    const headers = responseHeaders.map(({ name, value }) => [name, [value]]);
    const reply = { url: request.url, responseHeaders: Object.fromEntries(headers) };
    judgePicture(reply, ({ cancel }) => {
      const [method, reason] = cancel
        ? ["Fetch.failRequest", { errorReason: "BlockedByClient" }]
        : ["Fetch.continueRequest"];
      this.command(method, { requestId, ...reason }).catch(() => {});
    });
  }

  #onMessage(kind, ...details) {
    const event = { sender: this, senderFrame: this.mainFrame };
    switch (kind) {
      case "open":
        this.#openHandler({ url: details[0] });
        break;
      case "menu":
        this.emit("context-menu", {}, details[0]);
        break;
      case "menu key":
        Menu.pressKey(details[0], this.window);
        break;
      case "visible":
        this.window.visibilityChanged(details[0]);
        break;
      case "zoom":
        this.emit("zoom-changed", {}, details[0]);
        break;
      case "send":
        ipcMain.emit(details[0], event, ...fromText(details[1]));
        break;
      case "invoke":
        void this.#answer(event, ...details);
    }
  }

  async #answer(event, id, channel, args) {
    const reply = await answer(event, channel, fromText(args)).then(
      (text) => [id, null, text],
      (error) => [id, error.message],
    );
    this.#evaluate(`window.__fromHost.answer(...${JSON.stringify(reply)})`).catch(() => {});
  }
}

module.exports = { onHeadersReceived, WebContents };
