// These functions run in the page: their text is sent there, so they know nothing but their
// arguments, each other and the functions of copy.cjs.

/** Asks the host while the page waits, which takes a few milliseconds. */
function isPrevented(event, details) {
  const request = new XMLHttpRequest();
  request.open("POST", "https://host.invalid/", false);
  try {
    request.send(JSON.stringify({ event, details }));
    return request.responseText === "prevented";
  } catch {
    return false; // The content policy of the page allows no requests.
  }
}

/** Reports every wish for a new window in place of opening one. */
function reportNewWindows(tellHost) {
  const report = (address) => tellHost("open", new URL(address, document.baseURI).href);
  window.open = (address) => {
    report(address || "about:blank");
    return null;
  };
  const onClick = (event) => {
    const link = event.composedPath().find((node) => node.matches?.("a[href], area[href]"));
    if (!link || event.defaultPrevented || link.hasAttribute("download")) return;
    const target = link.getAttribute("target") || "_self";
    const staysHere = ["_self", "_top", "_parent"].includes(target) && event.button === 0;
    if (staysHere && !event.ctrlKey && !event.metaKey && !event.shiftKey) return;
    event.preventDefault();
    report(link.getAttribute("href"));
  };
  addEventListener("click", onClick);
  addEventListener("auxclick", onClick);
}

/** Makes the page behave as in a window of Electron, not of a browser. */
function actAsElectron(tellHost) {
  window.prompt = () => {
    throw new Error("prompt() is not supported.");
  };
  addEventListener("contextmenu", (event) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    const { target } = event;
    const isEditable = target.isContentEditable || target.matches("input, textarea");
    const canCopy = String(getSelection()) !== "";
    const editFlags = { canCut: isEditable && canCopy, canCopy, canPaste: isEditable };
    const linkURL = target.closest("a[href]")?.href ?? "";
    tellHost("menu", { isEditable, editFlags, linkURL });
  });
  addEventListener("visibilitychange", () => tellHost("visible", !document.hidden));

  // Chromium asks before it closes such a page, and the host gives the answer. An event made by
  // the host asks the page's own listeners only.
  addEventListener("beforeunload", (event) => event.isTrusted && event.preventDefault());

  navigation.addEventListener("navigate", (event) => {
    const { destination, downloadRequest } = event;
    if (destination.sameDocument || downloadRequest !== null) return;
    if (isPrevented("will-navigate", { url: destination.url, isMainFrame: true }))
      event.preventDefault();
  });

  addEventListener(
    "wheel",
    (event) => {
      if (!event.ctrlKey) return;
      event.preventDefault();
      tellHost("zoom", event.deltaY < 0 ? "in" : "out");
    },
    { capture: true, passive: false },
  );

  const onKey = (event) => {
    const isModifier = ["Control", "Meta", "Alt", "Shift"].includes(event.key);
    const isShortcut = event.ctrlKey || event.metaKey || event.altKey || /^F\d+$/.test(event.key);
    if (isModifier || !isShortcut || !event.isTrusted) return;
    const input = {
      type: event.type === "keydown" ? "keyDown" : "keyUp",
      key: event.key,
      code: event.code,
      isAutoRepeat: event.repeat,
      control: event.ctrlKey,
      meta: event.metaKey,
      alt: event.altKey,
      shift: event.shiftKey,
    };
    if (!isPrevented("before-input-event", input)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener("keydown", onKey, true);
  addEventListener("keyup", onKey, true);

  addEventListener("keydown", (event) => {
    if (event.defaultPrevented || !(event.ctrlKey || event.metaKey)) return;
    // Shortcuts of the browser that Electron does not have, such as a new browser window.
    if (/^(Key[DFGHJLNOPRSTUW]|Tab|Digit\d)$/.test(event.code)) event.preventDefault();
    // What the page leaves alone is for the menu.
    tellHost("menu key", event.key.toUpperCase());
  });
}

/** Runs the preload script with the modules that Electron gives it. */
function runPreload(preload, process, tellHost) {
  const calls = new Map();
  const listeners = new Map();
  // An answer that arrives after a reload must not meet a call of the new page.
  let lastCall = Date.now() * 1000;

  const ipcRenderer = {
    async invoke(channel, ...args) {
      const text = toText(args);
      const id = ++lastCall;
      return new Promise((resolve, reject) => {
        calls.set(id, { resolve, reject });
        tellHost("invoke", id, channel, text);
      });
    },
    send(channel, ...args) {
      tellHost("send", channel, toText(args));
    },
    on(channel, listener) {
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
      return ipcRenderer;
    },
    once(channel, listener) {
      const onlyOnce = (...args) => {
        ipcRenderer.removeListener(channel, onlyOnce);
        listener(...args);
      };
      return ipcRenderer.on(channel, onlyOnce);
    },
    removeListener(channel, listener) {
      const left = (listeners.get(channel) ?? []).filter((other) => other !== listener);
      listeners.set(channel, left);
      return ipcRenderer;
    },
    removeAllListeners(channel) {
      listeners.delete(channel);
      return ipcRenderer;
    },
  };

  const fromHost = {
    answer(id, error, text) {
      const call = calls.get(id);
      calls.delete(id);
      if (error) call?.reject(new Error(error));
      else call?.resolve(fromText(text));
    },
    event(channel, text) {
      for (const listener of listeners.get(channel) ?? []) listener({}, ...fromText(text));
    },
  };
  Object.defineProperty(window, "__fromHost", { value: fromHost });

  const freeze = (value) => {
    if (value === null || typeof value !== "object") return value;
    const copy = Array.isArray(value) ? value.map(freeze) : {};
    for (const [key, item] of Object.entries(value)) copy[key] = freeze(item);
    return Object.freeze(copy);
  };
  const contextBridge = {
    exposeInMainWorld(name, api) {
      Object.defineProperty(window, name, { value: freeze(api), enumerable: true });
    },
  };

  const electron = {
    contextBridge,
    ipcRenderer,
    webFrame: {},
    webUtils: { getPathForFile: () => "" },
  };
  const require = (name) => {
    if (name === "electron" || name === "electron/renderer") return electron;
    throw new Error(`module not found: ${name}`);
  };
  const module = { exports: {} };
  preload(require, module, module.exports, process);
}

module.exports = { actAsElectron, isPrevented, reportNewWindows, runPreload };
