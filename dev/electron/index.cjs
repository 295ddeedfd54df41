// What `require("electron")` gives to the host script.
const { EventEmitter } = require("node:events");
const { app } = require("./app.cjs");
const { BrowserWindow, screen } = require("./browserWindow.cjs");
const { clearCookies } = require("./chromium.cjs");
const { dialog } = require("./dialog.cjs");
const { ipcMain } = require("./ipcMain.cjs");
const { Menu } = require("./menu.cjs");
const { fetch, net, resolveProxy } = require("./network.cjs");
const { Notification } = require("./notification.cjs");
const { safeStorage } = require("./safeStorage.cjs");
const { shell } = require("./shell.cjs");
const { onHeadersReceived } = require("./webContents.cjs");

const allContents = () => BrowserWindow.getAllWindows().map((window) => window.webContents);

/** All windows share one profile, in which the client's own page keeps no cookies. */
const pages = Object.assign(new EventEmitter(), {
  clearData: clearCookies,
  fetch,
  flushStorageData() {},
  resolveProxy,
  setDisplayMediaRequestHandler() {},
  setPermissionCheckHandler() {},
  setPermissionRequestHandler() {},
  webRequest: { onBeforeSendHeaders() {}, onHeadersReceived },
});

/** Facilities of other systems, and those that need none of their effects here. */
const idle = {
  autoUpdater: new EventEmitter(),
  clipboard: { writeText() {} },
  powerMonitor: new EventEmitter(),
  powerSaveBlocker: { start: () => 1, stop() {} },
  desktopCapturer: { getSources: async () => [] },
  session: { defaultSession: pages, fromPartition: () => pages },
  Tray: class extends EventEmitter {
    setToolTip() {}
    setContextMenu() {}
  },
};

module.exports = {
  ...idle,
  app,
  BrowserWindow,
  dialog,
  ipcMain,
  Menu,
  net,
  nativeTheme: { shouldUseDarkColors: process.env.DEV_COLOR_SCHEME === "dark" },
  Notification,
  safeStorage,
  screen,
  shell,
  webContents: {
    getAllWebContents: allContents,
    fromId: (id) => allContents().find((contents) => contents.id === id),
    fromDevToolsTargetId: (id) => allContents().find((contents) => contents.targetId === id),
  },
};
