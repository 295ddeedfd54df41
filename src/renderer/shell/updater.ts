import { useEffect, useState } from "react";
import { type DesktopUpdaterState, updaterAtStart } from "@/bridge/updater";
import type { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { leavePageBy } from "@/renderer/kit/leaving";

/** What the host says of updates, and the orders that it takes. */
export function useDesktopUpdater() {
  const [state, setState] = useState(updaterAtStart);

  useEffect(() => {
    const host = window.api?.updater;
    if (!host) return;
    let answerCounts = true;
    const unsubscribe = host.onStatus((next) => {
      answerCounts = false;
      setState(next);
    });
    void host.getState().then((answer) => {
      if (answerCounts) setState(answer);
    });
    return () => {
      answerCounts = false;
      unsubscribe();
    };
  }, []);

  const { status, availableVersion, dismissedVersion } = state;
  return {
    state,
    /** True while a downloaded version waits whose notice the user has not put off. */
    showBanner:
      status === "ready" && Boolean(availableVersion) && availableVersion !== dismissedVersion,
    async check() {
      const answer = await window.api?.updater.check();
      if (answer) setState(answer);
    },
    async dismiss() {
      setState((before) => ({ ...before, dismissedVersion: before.availableVersion }));
      await window.api?.updater.dismiss();
    },
    async quitAndInstall() {
      await leavePageBy(() => window.api?.updater.quitAndInstall());
    },
    openDownloadPage: () => window.api?.updater.openDownloadPage(),
  };
}

/** One line on where the update stands; empty while there is nothing to tell. */
export function updateStatusLabel(
  text: ReturnType<typeof getDesktopShellMessages>,
  status: DesktopUpdaterState["status"],
  downloadPercent: number | null,
  errorMessage: string | null,
) {
  const percent = downloadPercent === null ? "" : ` ${downloadPercent}%`;
  const reason = errorMessage ? `：${errorMessage}` : "";
  const labels: Record<typeof status, string> = {
    idle: "",
    checking: text.settingsUpdateChecking,
    available: text.settingsUpdateDownloading + percent,
    downloading: text.settingsUpdateDownloading + percent,
    ready: text.settingsUpdateReady,
    upToDate: text.settingsUpdateUpToDate,
    disabled: text.settingsUpdateDisabled,
    error: text.settingsUpdateError + reason,
  };
  return labels[status];
}
