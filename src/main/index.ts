import { electronApp, is, platform } from "@electron-toolkit/utils";
import { app, BrowserWindow, dialog, net, powerMonitor, session } from "electron";
import { operations } from "@/bridge/contract";
import icon from "../../resources/icon.png?asset";
import { handle, listen, sendToPage } from "./bridge";
import { giveUpBrowserLogin, startBrowserLogin } from "./browserLogin";
import { registerMeetingRecordingDisplayMediaHandler } from "./computerSound";
import { resolveDeviceDisplayName } from "./deviceName";
import { letFilesBeSaved } from "./downloads";
import { takeInstanceLock } from "./instanceLock";
import { keepAwake } from "./keepAwake";
import { setLanguage } from "./language";
import { giveUpRequests, netFetchJson } from "./network/netFetch";
import { closeStream, closeStreams, openStream } from "./network/netStream";
import { openSystemNetwork } from "./network/systemNetwork";
import { setBadgeCount, showOsNotification } from "./notifications";
import { openPath } from "./openPath";
import { completeSearchPath } from "./programs/searchPath";
import { beforeQuit, isQuitting, setUnsavedText } from "./quit";
import { leaveRecordingRoom, takeRecordingRoom } from "./recordingRoom";
import { detectCliProviders, setLocalCliProviderEnabled } from "./runtime/codingAgents/providers";
import { registerDesktopMcpIpc } from "./runtime/mcp/operations";
import { registerLocalExecutorIpc } from "./runtime/operations";
import { withdrawLateApprovals } from "./runtime/permissions/approvals";
import { registerCliPluginIpc } from "./runtime/plugins/operations";
import { dropUnownedIdentity } from "./runtime/registration";
import {
  lookForKeyring,
  secureStoreClearAuth,
  secureStoreDelete,
  secureStoreGet,
  secureStoreSet,
} from "./secureStore";
import { startAgain } from "./startAgain";
import {
  checkDesktopUpdates,
  dismissDesktopUpdateBanner,
  getDesktopUpdaterState,
  initDesktopUpdater,
  openDesktopDownloadPage,
  quitAndInstallDesktopUpdate,
} from "./updates/updater";
import {
  closeDetailWindows,
  detailSession,
  forgetDetails,
  openDetailsInApp,
} from "./window/detailWindows";
import { createWindow, getMainWindow, onNewPage, showMainWindow } from "./window/mainWindow";
import { installContextMenu, installMenu } from "./window/menus";
import { limitPermissions, refuseForeignDrawings } from "./window/pagePermissions";
import { writePageStorage, writePageStorageSoon } from "./window/pageStorage";
import { installTray, installTrayMenu } from "./window/tray";
import { installWindowZoomChrome, setWindowAppearance } from "./window/windowChrome";

/** While the client quits no window would last, so the next one comes with a new start. */
const openAgain = () => (isQuitting() ? startAgain() : showMainWindow());

function start() {
  electronApp.setAppUserModelId("app.zavik.feed");
  openSystemNetwork(
    ["host", "host-2"].map((name) => session.fromPartition(name, { cache: false })),
    net,
  );
  registerMeetingRecordingDisplayMediaHandler();
  limitPermissions();
  refuseForeignDrawings();
  if (is.dev) app.dock?.setIcon(icon);
  app.on("browser-window-created", (_event, window) => {
    installWindowZoomChrome(window);
    installContextMenu(window);
  });
  onNewPage(closeStreams);
  onNewPage(giveUpBrowserLogin);
  onNewPage(leaveRecordingRoom);
  onNewPage(() => keepAwake(false));
  installMenu();
  letFilesBeSaved(session.defaultSession);
  letFilesBeSaved(detailSession());

  // Every operation is there before the page loads.
  listen(operations.setWindowAppearance, (theme) => setWindowAppearance(theme, getMainWindow()));
  listen(operations.setLanguage, (language) => {
    setLanguage(language);
    installMenu();
    installTrayMenu();
  });
  handle(operations.getDeviceDisplayName, () => resolveDeviceDisplayName());
  handle(operations.updater.getState, getDesktopUpdaterState);
  handle(operations.updater.check, () => checkDesktopUpdates(true));
  handle(operations.updater.quitAndInstall, async () => {
    if ((await closeDetailWindows()) !== false) await quitAndInstallDesktopUpdate();
  });
  handle(operations.updater.dismiss, dismissDesktopUpdateBanner);
  handle(operations.updater.openDownloadPage, openDesktopDownloadPage);
  handle(operations.meetingRecording.takeRoom, () => takeRecordingRoom(app.getPath("userData")));
  handle(operations.meetingRecording.leaveRoom, leaveRecordingRoom);
  handle(operations.quit, () => app.quit());
  listen(operations.setUnsavedText, setUnsavedText);
  listen(operations.keepAwake, keepAwake);
  listen(operations.writeStorage, writePageStorageSoon);
  handle(operations.secureStore.get, secureStoreGet);
  handle(operations.secureStore.set, secureStoreSet);
  handle(operations.secureStore.delete, secureStoreDelete);
  handle(operations.secureStore.clearAuth, () => {
    secureStoreClearAuth();
    void forgetDetails();
  });
  handle(operations.startBrowserLogin, async () => {
    const login = await startBrowserLogin();
    if (login) await forgetDetails();
    return login;
  });
  handle(operations.netFetch, (request) => netFetchJson(request));
  listen(operations.netStream.open, openStream);
  listen(operations.netStream.close, closeStream);
  handle(operations.shell.openPath, openPath);
  registerLocalExecutorIpc();
  registerDesktopMcpIpc();
  handle(operations.localCli.detect, detectCliProviders);
  handle(operations.localCli.setEnabled, setLocalCliProviderEnabled);
  registerCliPluginIpc();
  handle(operations.showOsNotification, showOsNotification);
  handle(operations.setBadgeCount, setBadgeCount);
  handle(operations.openDetailsInApp, openDetailsInApp);

  createWindow();
  completeSearchPath();
  app.on("second-instance", openAgain);
  powerMonitor.on("resume", () => {
    giveUpRequests();
    withdrawLateApprovals();
    sendToPage(operations.onAwake);
  });
  app.on("activate", () => {
    if (getMainWindow() || BrowserWindow.getAllWindows().length === 0) openAgain();
  });
  // The client can do without these: one that fails does not take the next one along.
  for (const step of [dropUnownedIdentity, installTray, initDesktopUpdater]) {
    try {
      step();
    } catch (error) {
      console.error(`[start] ${step.name} failed`, error);
    }
  }
}

if (takeInstanceLock()) {
  lookForKeyring();
  beforeQuit({
    steps() {
      sendToPage(operations.meetingRecording.onAppQuit);
      writePageStorage();
      setBadgeCount(0);
    },
    hold() {
      showMainWindow();
      sendToPage(operations.onQuitHeld);
    },
    closeOthers: closeDetailWindows,
  });
  app
    .whenReady()
    .then(start)
    .catch((error) => {
      // Without a window it would only keep later starts from opening one.
      dialog.showErrorBox(app.getName(), String(error));
      app.exit(1);
    });
  app.on("window-all-closed", () => {
    if (!platform.isMacOS) app.quit();
  });
} else {
  app.quit();
}
