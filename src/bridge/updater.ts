export interface DesktopUpdaterState {
  status:
    | "idle"
    | "disabled"
    | "checking"
    | "available"
    | "upToDate"
    | "downloading"
    | "ready"
    | "error";
  /** "—" until the service has told its version. */
  currentVersion: string;
  availableVersion: string | null;
  downloadPercent: number | null;
  errorMessage: string | null;
  /** The downloaded version whose notice the user has closed. */
  dismissedVersion: string | null;
}

export const updaterAtStart: DesktopUpdaterState = {
  status: "idle",
  currentVersion: "—",
  availableVersion: null,
  downloadPercent: null,
  errorMessage: null,
  dismissedVersion: null,
};
