import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Button } from "@/renderer/kit/Button";
import { SpokenStatus } from "@/renderer/kit/Status";
import { useJustShown } from "@/renderer/kit/settled";
import { useDesktopUpdater } from "./updater";

/** Tells on every screen that a new version is ready, until the user puts it off. */
export function UpdateBanner() {
  const text = getDesktopShellMessages(useLocale().locale);
  const { state, showBanner, quitAndInstall, dismiss } = useDesktopUpdater();
  const justShown = useJustShown(showBanner ? state.availableVersion : undefined);
  if (!showBanner) return null;
  return (
    <SpokenStatus
      data-settling={justShown || undefined}
      className="mb-(--sheet-gap) flex min-h-9 shrink-0 items-center gap-2 rounded-lg bg-accent py-1 pr-1.5 pl-4"
    >
      <span className="min-w-0 flex-1 truncate">
        {text.updateBannerReady} {state.availableVersion}
      </span>
      <Button size="xs" onClick={quitAndInstall}>
        {text.updateBannerRestart}
      </Button>
      <Button variant="ghost" size="xs" onClick={dismiss}>
        {text.updateBannerLater}
      </Button>
    </SpokenStatus>
  );
}
