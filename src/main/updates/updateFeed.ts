import { autoUpdater } from "electron-updater";

/**
 * Gives what checks, downloads and installs. By itself it downloads what it finds and installs it
 * when the client quits. The package works in an installed client only, so nobody else loads this.
 */
export function openUpdateFeed(url: string) {
  autoUpdater.setFeedURL({ provider: "generic", url });
  return autoUpdater;
}
