// What `require("electron")` gives to the host script.
const { EventEmitter } = require("node:events");
const { app } = require("./app.cjs");
const { BrowserWindow } = require("./browserWindow.cjs");
const { dialog } = require("./dialog.cjs");
const { ipcMain } = require("./ipcMain.cjs");
const { Menu } = require("./menu.cjs");
const { Notification } = require("./notification.cjs");
const { safeStorage } = require("./safeStorage.cjs");
const { shell } = require("./shell.cjs");

const allContents = () => BrowserWindow.getAllWindows().map((window) => window.webContents);

/** Facilities of other systems, and those that need none of their effects here. */
const idle = {
  autoUpdater: new EventEmitter(),
  clipboard: { writeText() {} },
  desktopCapturer: { getSources: async () => [] },
  session: {
    defaultSession: Object.assign(new EventEmitter(), {
      setDisplayMediaRequestHandler() {},
      setPermissionCheckHandler() {},
      setPermissionRequestHandler() {},
    }),
  },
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
  nativeTheme: { shouldUseDarkColors: process.env.DEV_COLOR_SCHEME === "dark" },
  Notification,
  safeStorage,
  shell,
  webContents: {
    getAllWebContents: allContents,
    fromId: (id) => allContents().find((contents) => contents.id === id),
    fromDevToolsTargetId: (id) => allContents().find((contents) => contents.targetId === id),
  },
};
