import { useEffect, useState } from "react";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { Bead } from "@/renderer/kit/Status";
import { formatCompactDeviceName } from "./deviceName";
import { HostPlatformIcon, hostPlatformLabel } from "./HostPlatformIcon";

/** How this computer calls itself; null until the host has said so. */
function useDeviceName() {
  const [name, setName] = useState<string | null>(null);
  useEffect(() => {
    window.api?.getDeviceDisplayName().then(setName, () => {});
  }, []);
  return name;
}

interface DeviceChipProps {
  /** The computer that the session is bound to; without one it is this computer. */
  boundHostLabel?: string;
  offline: boolean;
}

/** The computer on which the agent's tools run. */
export function DeviceChip({ boundHostLabel, offline }: DeviceChipProps) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const ownName = useDeviceName();
  const boundName = boundHostLabel?.trim();
  // Nobody knows what another computer runs on.
  const isOther = boundName && ownName && boundName !== ownName.trim();
  const platform = isOther ? undefined : window.electron?.process.platform;
  const name = boundName || ownName?.trim() || text.deviceNameFallback;

  const state = offline ? text.localCliConnectorOffline : boundName && text.deviceNameFallback;
  const details = [name, hostPlatformLabel(platform), state].filter(Boolean);
  return (
    <span title={details.join(" · ")} className="flex min-w-0 items-center gap-1.5">
      <HostPlatformIcon platform={platform} />
      <span className="truncate">
        {formatCompactDeviceName(name)}
        {offline && ` · ${text.localCliConnectorOffline}`}
      </span>
      <Bead state={offline ? "offline" : "online"} />
    </span>
  );
}
