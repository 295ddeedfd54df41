import { useState } from "react";
import { Link } from "react-router";
import { zavikConfig } from "@/bridge/serviceAddresses";
import { useIsConnected } from "@/renderer/client/connection";
import { useAuth } from "@/renderer/client/session/auth";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { getSiteUi } from "@/renderer/i18n/site";
import { Button } from "@/renderer/kit/Button";
import { Waiting } from "@/renderer/kit/Status";
import { WorkspaceHeader, WorkspacePage } from "@/renderer/kit/WorkspacePage";
import { updateStatusLabel, useDesktopUpdater } from "../updater";
import { DesktopHostSettings } from "./DesktopHostSettings";
import { DesktopLocalCliSettings } from "./DesktopLocalCliSettings";
import { DesktopMcpSettings } from "./DesktopMcpSettings";
import { DesktopPermissionSettings } from "./DesktopPermissionSettings";
import { LocaleSwitcher } from "./LocaleSwitcher";
import { SettingsGroup, SettingsRow, SettingsState } from "./SettingsGroup";
import { ThemeSwitcher } from "./ThemeSwitcher";

function AppearanceSettings() {
  const { locale } = useLocale();
  const text = getDesktopShellMessages(locale);
  return (
    <SettingsGroup title={text.settingsAppearance}>
      <SettingsRow label={getSiteUi(locale).themeSwitcherAria}>
        <ThemeSwitcher compact />
      </SettingsRow>
      <SettingsRow label={text.settingsLanguage}>
        <LocaleSwitcher compact />
      </SettingsRow>
    </SettingsGroup>
  );
}

function ConnectionSettings() {
  const text = getDesktopShellMessages(useLocale().locale);
  const { isSignedIn, loading } = useAuth();
  const isConnected = useIsConnected();
  const connection = isConnected ? text.settingsConnected : text.networkUnavailable;
  const state = isSignedIn ? connection : text.settingsSignedOut;
  return (
    <SettingsGroup title={text.settingsConnection}>
      <SettingsRow label={text.settingsStatus}>
        <SettingsState
          online={isSignedIn && isConnected}
          title={`API: ${zavikConfig.apiBaseUrl}\nWeb: ${zavikConfig.webBaseUrl}`}
        >
          {loading ? text.loading : state}
        </SettingsState>
      </SettingsRow>
    </SettingsGroup>
  );
}

function AboutSettings() {
  const text = getDesktopShellMessages(useLocale().locale);
  const { state, check, quitAndInstall, openDownloadPage } = useDesktopUpdater();
  const [isPageOpened, setPageOpened] = useState(false);
  const { status, currentVersion, downloadPercent, errorMessage } = state;
  const progress = updateStatusLabel(text, status, downloadPercent, errorMessage);

  async function openPage() {
    setPageOpened((await openDownloadPage()) ?? false);
  }

  return (
    <SettingsGroup title={text.settingsAbout}>
      <SettingsRow label={text.settingsVersion}>
        <code className="text-xs">{currentVersion}</code>
      </SettingsRow>
      {progress && (
        <SettingsRow label={text.settingsStatus} wrap={status === "error"}>
          <p role="status" className="wrap-anywhere">
            {progress}
          </p>
        </SettingsRow>
      )}
      <SettingsRow label={text.settingsActions}>
        {status === "ready" ? (
          <Button size="sm" onClick={quitAndInstall}>
            {text.settingsRestartToUpdate}
          </Button>
        ) : (
          <Button
            variant="outline"
            size="sm"
            disabled={status === "checking" || status === "downloading"}
            onClick={check}
          >
            {text.settingsCheckUpdate}
          </Button>
        )}
        {(status === "error" || status === "disabled") && (
          <Button
            variant="outline"
            size="sm"
            onClick={openPage}
            className="shrink whitespace-normal text-pretty"
          >
            {isPageOpened ? text.settingsUpdateManualDownload : text.settingsUpdateDownloadPage}
          </Button>
        )}
      </SettingsRow>
    </SettingsGroup>
  );
}

function AccountSettings() {
  const text = getDesktopShellMessages(useLocale().locale);
  const { isSignedIn, loading, signOut, isSigningOut } = useAuth();
  return (
    <SettingsGroup title={text.settingsAccount}>
      <SettingsRow label={text.settingsActions}>
        {loading && <Waiting>{text.loading}</Waiting>}
        {!loading && isSignedIn && (
          <Button variant="outline" size="sm" busy={isSigningOut} onClick={signOut}>
            {text.accountSignOut}
          </Button>
        )}
        {!loading && !isSignedIn && (
          <Link to="/agent" className="text-link">
            {text.settingsGoSignIn}
          </Link>
        )}
      </SettingsRow>
    </SettingsGroup>
  );
}

export function SettingsPage() {
  const text = getDesktopShellMessages(useLocale().locale);
  return (
    <WorkspacePage>
      <WorkspaceHeader title={text.settingsTitle} />
      <AppearanceSettings />
      <DesktopPermissionSettings />
      <DesktopHostSettings />
      <DesktopLocalCliSettings />
      <ConnectionSettings />
      <DesktopMcpSettings />
      <AboutSettings />
      <AccountSettings />
    </WorkspacePage>
  );
}
