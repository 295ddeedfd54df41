import { QRCodeSVG } from "qrcode.react";
import type { ReactNode } from "react";
import type { HostPairing, HostPairingSession } from "@/bridge/pairing";
import { formatApiError } from "@/renderer/client/errors";
import { useAuth } from "@/renderer/client/session/auth";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { formatLocalTime } from "@/renderer/kit/dates";
import { Skeleton } from "@/renderer/kit/Status";
import { useJustShown } from "@/renderer/kit/settled";
import { describeDevice, useHostPairings } from "./hostPairings";
import { SettingsError, SettingsGroup, SettingsRow } from "./SettingsGroup";

const expiryFormat = {
  year: "numeric",
  month: "numeric",
  day: "numeric",
  hour: "numeric",
  minute: "numeric",
  second: "numeric",
} as const;

function PairingCode({ code }: { code: HostPairingSession }) {
  const { locale } = useLocale();
  const text = getDesktopShellMessages(locale);
  return (
    <>
      <small className="text-muted-foreground text-xs">{text.settingsHostSetupCode}</small>
      <code className="block font-medium text-lg/7 tracking-[0.02em]">{code.setupCode}</code>
      <p className="text-muted-foreground">
        {text.settingsHostExpiresAt}: {formatLocalTime(code.expiresAt, locale, expiryFormat)}
      </p>
    </>
  );
}

function DeviceList(props: { devices: HostPairing[]; actions(id: string): ReactNode }) {
  // Phones come and go by themselves.
  const justMoved = useJustShown(props.devices.map(({ id }) => id).join(" "));
  return (
    <ul data-settling={justMoved || undefined} className="flex flex-col gap-2">
      {props.devices.map((device) => (
        <li key={device.id} className="-my-0.5 flex items-center gap-2">
          <span title={describeDevice(device)} className="min-w-0 flex-1 truncate">
            {describeDevice(device)}
          </span>
          {props.actions(device.id)}
        </li>
      ))}
    </ul>
  );
}

function HostGroup() {
  const { locale } = useLocale();
  const text = getDesktopShellMessages(locale);
  const { computer, pairings, pairingsKnown, code, isScanAwaited, ...rest } = useHostPairings();
  const { loading, isBusy, error, ...orders } = rest;
  const small = (id: string) => ({ size: "xs", disabled: isBusy(id) }) as const;

  return (
    <SettingsGroup title={text.settingsHostTitle}>
      {error !== undefined && (
        <SettingsRow label={text.settingsStatus} wrap>
          <SettingsError>{formatApiError(error, locale)}</SettingsError>
        </SettingsRow>
      )}
      <SettingsRow label={text.settingsHostDisplayName} wrap>
        {computer === undefined && loading ? (
          <Skeleton className="my-1 w-32" />
        ) : (
          <p className="wrap-anywhere">{computer?.displayName ?? text.settingsHostNotRegistered}</p>
        )}
      </SettingsRow>
      <SettingsRow label={text.settingsHostPairingTitle} wrap>
        <div className="flex flex-wrap gap-x-5 gap-y-3">
          {code && (
            <QRCodeSVG
              value={code.qrPayload}
              size={168}
              level="M"
              marginSize={2}
              fgColor="#111111"
              bgColor="#ffffff"
              role="img"
              aria-label={text.settingsHostPairingTitle}
              className="shrink-0 rounded-lg border"
            />
          )}
          <div className="grid min-w-0 flex-1 basis-40 content-start justify-items-start gap-1.5">
            {code && <PairingCode code={code} />}
            {isScanAwaited && (
              <p className="text-muted-foreground">{text.settingsHostWaitingClaim}</p>
            )}
            <Button
              variant="outline"
              size="sm"
              disabled={isBusy("code")}
              onClick={orders.createCode}
              // Alone, it stands level with the row's label.
              className={cn(!code && "-my-1.5")}
            >
              {text.settingsHostRefreshPairing}
            </Button>
          </div>
        </div>
      </SettingsRow>
      {pairings.claimed.length > 0 && (
        <SettingsRow label={text.settingsHostPending} wrap>
          <DeviceList
            devices={pairings.claimed}
            actions={(id) => (
              <>
                <Button {...small(id)} onClick={() => orders.approve(id)}>
                  {text.settingsHostApprove}
                </Button>
                <Button {...small(id)} variant="outline" onClick={() => orders.reject(id)}>
                  {text.settingsHostReject}
                </Button>
              </>
            )}
          />
        </SettingsRow>
      )}
      {(pairingsKnown || loading) && (
        <SettingsRow label={text.settingsHostPairedDevices} wrap>
          {!pairingsKnown && <Skeleton className="my-1 w-32" />}
          {pairingsKnown && pairings.approved.length === 0 && (
            <p className="text-muted-foreground">{text.settingsHostNoPairings}</p>
          )}
          {pairings.approved.length > 0 && (
            <DeviceList
              devices={pairings.approved}
              actions={(id) => (
                <Button {...small(id)} variant="outline" onClick={() => orders.revoke(id)}>
                  {text.settingsHostRevoke}
                </Button>
              )}
            />
          )}
        </SettingsRow>
      )}
    </SettingsGroup>
  );
}

/** This computer as a host for agents, and the phones that may reach it. */
export function DesktopHostSettings() {
  const { isSignedIn, loading } = useAuth();
  return !loading && isSignedIn && <HostGroup />;
}
