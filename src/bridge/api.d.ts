import type { ElectronAPI } from "@electron-toolkit/preload";
import type { DesktopApi } from "./contract";

declare global {
  interface Window {
    /** Missing when the page runs outside the client, as in a plain browser. */
    api?: DesktopApi;
    electron?: ElectronAPI;
  }
}
