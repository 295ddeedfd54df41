import type { DesktopApi } from "./contract";

declare global {
  interface Window {
    /** Missing when the page runs outside the client, as in a plain browser. */
    api?: DesktopApi;
    /** The system that the client runs on. */
    electron?: { process: { platform: string } };
  }
}
