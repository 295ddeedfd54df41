import { access, constants, mkdtemp, rmdir } from "node:fs/promises";
import { dirname, join } from "node:path";
import { is } from "@electron-toolkit/utils";
import { app, shell } from "electron";
import type { AppUpdater } from "electron-updater";
import { operations } from "@/bridge/contract";
import { zavikConfig } from "@/bridge/serviceAddresses";
import { type DesktopUpdaterState, updaterAtStart } from "@/bridge/updater";
import { sendToPage } from "../bridge";
import { inLanguage } from "../language";
import { netFetchJson } from "../network/netFetch";
import {
  desktopPackageVersionToFourPart,
  serverVersionWithDesktopRevision,
} from "./desktopVersion";

let state = updaterAtStart;

/** Only an installed client can update itself. */
let facility: Promise<AppUpdater> | undefined;
let latestCheckIsManual = false;

export const getDesktopUpdaterState = () => state;

function change(values: Partial<DesktopUpdaterState>) {
  state = { ...state, ...values };
  sendToPage(operations.updater.onStatus, state);
}

/** The user hears of a failure only after asking for the check. */
function fail(error: unknown) {
  if (!latestCheckIsManual) {
    change({ status: "idle", errorMessage: null });
    return;
  }
  change({ status: "error", errorMessage: error instanceof Error ? error.message : String(error) });
}

/** A client that starts with the computer is often there before the network. */
const NETWORK_PAUSE_MS = 60_000;

async function lookUpServerVersion() {
  try {
    const { ok, status, bodyText } = await netFetchJson(
      { url: `${zavikConfig.apiBaseUrl}/v1/version`, headers: { Accept: "application/json" } },
      AbortSignal.timeout(5000),
    ).catch((failure) => {
      setTimeout(askService, NETWORK_PAUSE_MS).unref();
      throw failure;
    });
    if (!ok) throw new Error(`HTTP ${status}`);
    const { version } = JSON.parse(bodyText);
    if (typeof version !== "string") throw new Error("missing version");
    change({ currentVersion: serverVersionWithDesktopRevision(version, app.getVersion()) });
  } catch (error) {
    console.warn("[desktop-updater] server version lookup failed", error);
  }
}

function versionOffered({ version }: { version: string }) {
  try {
    return desktopPackageVersionToFourPart(version);
  } catch {
    return version;
  }
}

/**
 * Fails where the program was installed for all users. macOS would ask each of them for an
 * administrator's password, Windows would install a second client beside it, and Linux nothing at all.
 */
async function requireOwnProgram() {
  const folder = dirname(process.env.APPIMAGE ?? process.execPath);
  try {
    await access(folder, constants.W_OK);
    // Windows tells only whoever tries.
    if (process.platform === "win32") await rmdir(await mkdtemp(join(folder, "update-")));
  } catch (cause) {
    const reason = inLanguage(
      "你不能更改客户端所在的文件夹，请联系管理员",
      "You may not change the folder of the client. Ask your administrator.",
    );
    throw new Error(reason, { cause });
  }
}

async function loadFacility(feedUrl: string) {
  const { openUpdateFeed } = await import("./updateFeed");
  const updates = openUpdateFeed(feedUrl);
  updates.on("checking-for-update", () => change({ status: "checking", errorMessage: null }));
  updates.on("update-available", (update) =>
    change({ status: "available", availableVersion: versionOffered(update), errorMessage: null }),
  );
  updates.on("update-not-available", () =>
    change({ status: "upToDate", availableVersion: null, downloadPercent: null }),
  );
  updates.on("download-progress", ({ percent }) =>
    change({ status: "downloading", downloadPercent: Math.round(percent) }),
  );
  updates.on("update-downloaded", (update) =>
    change({ status: "ready", availableVersion: versionOffered(update), downloadPercent: 100 }),
  );
  updates.on("error", (error) => {
    console.warn("[desktop-updater] error", error);
    fail(error);
  });
  return updates;
}

function askService() {
  void lookUpServerVersion();
  if (facility && state.status === "idle") void checkDesktopUpdates(false);
}

export function initDesktopUpdater(): void {
  const feedUrl = `${zavikConfig.apiBaseUrl}/v1/version/desktop/stable`;
  if (!app.isPackaged) {
    const facts = { packaged: app.isPackaged, dev: is.dev, feedUrl };
    console.info("[desktop-updater] disabled", JSON.stringify(facts));
    change({ status: "disabled" });
  } else {
    facility = loadFacility(feedUrl);
  }
  askService();
}

export async function checkDesktopUpdates(manual: boolean): Promise<DesktopUpdaterState> {
  latestCheckIsManual = manual;
  if (!facility) {
    change({ status: "disabled", errorMessage: "仅已安装的正式版支持在线更新。" });
    return state;
  }
  change({ status: "checking", errorMessage: null, downloadPercent: null });
  try {
    await requireOwnProgram();
    const result = await (await facility).checkForUpdates();
    // An event tells when the download fails.
    result?.downloadPromise?.catch(() => {});
    if (!result) change({ status: "upToDate", availableVersion: null });
  } catch (error) {
    console.warn("[desktop-updater] check failed", error);
    fail(error);
  }
  return state;
}

/** Closes the notice of the downloaded version; a later version brings a new one. */
export function dismissDesktopUpdateBanner(): void {
  if (state.status === "ready") change({ dismissedVersion: state.availableVersion });
}

/** Shows the installer and starts the client again. */
export async function quitAndInstallDesktopUpdate(): Promise<void> {
  if (state.status === "ready") (await facility)?.quitAndInstall(false, true);
}

export async function openDesktopDownloadPage(): Promise<boolean> {
  const page = `${zavikConfig.webBaseUrl}/download`;
  try {
    await shell.openExternal(page);
    console.info("[desktop-updater] opened download page", page);
    return true;
  } catch (error) {
    console.warn("[desktop-updater] open download page failed", error);
    return false;
  }
}
