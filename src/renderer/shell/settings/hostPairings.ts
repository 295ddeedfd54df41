import { useEffect, useState } from "react";
import type { HostPairing, HostPairingSession } from "@/bridge/pairing";
import { useFollowed, useLoaded, useRenewed } from "@/renderer/client/loading";
import { registerHost } from "@/renderer/client/session/hostRegistration";
import { useAction } from "@/renderer/kit/action";

/** How far each pairing has come. One without a device still waits for its code to be scanned. */
export function groupPairings(pairings: HostPairing[]) {
  const pending = pairings.filter(({ status }) => status === "pending");
  const claimed = pending.filter(({ clientDeviceId }) => clientDeviceId?.trim());
  return {
    claimed,
    approved: pairings.filter(({ status }) => status === "approved"),
  };
}

export function describeDevice({ clientLabel, clientDeviceId, clientPlatform }: HostPairing) {
  return [clientLabel?.trim() || clientDeviceId, clientPlatform].filter(Boolean).join(" · ");
}

/** This computer as the service knows it, and the devices that may use it. */
export function useHostPairings() {
  const host = window.api?.localExecutor;
  const [code, setCode] = useState<HostPairingSession>();
  /** The devices before the code that is still to be scanned; none after it has expired. */
  const [before, setBefore] = useState<string[]>();
  const { isBusy, error, run } = useAction<string>();

  // The computer shows even when its pairings then cannot be had.
  const registration = useLoaded("this-computer", registerHost);
  const computer = registration.value;
  const pairings = useRenewed(
    useLoaded<HostPairing[]>(
      computer ? `pairings:${computer.hostId}` : null,
      async () => host?.listPairings() ?? [],
    ),
  );
  const groups = groupPairings(pairings.value ?? []);
  const devices = [...groups.claimed, ...groups.approved].map(({ id }) => id);
  const isScanAwaited = before !== undefined && devices.every((id) => before.includes(id));
  useFollowed(pairings, isScanAwaited);

  useEffect(() => {
    const left = Date.parse(code?.expiresAt ?? "") - Date.now();
    // Only by a clock that is ahead has a new code expired already.
    if (!(left > 0)) return;
    const expiry = setTimeout(() => setBefore(undefined), left);
    return () => clearTimeout(expiry);
  }, [code]);

  /** Every change is followed by a look at what the service has made of it. */
  const change = (row: string, order: () => Promise<unknown> | undefined) =>
    run(async () => {
      await order();
      await pairings.reload();
    }, row);

  return {
    computer,
    pairings: groups,
    /** Until then, nothing can be said of how many devices there are. */
    pairingsKnown: computer === null || pairings.value !== undefined,
    code,
    isScanAwaited,
    loading: registration.loading || pairings.loading,
    isBusy,
    error: error ?? registration.error ?? pairings.error,
    createCode: () =>
      change("code", async () => {
        setCode(await host?.createPairingSession());
        setBefore(devices);
      }),
    approve: (id: string) => change(id, () => host?.approvePairing(id)),
    reject: (id: string) => change(id, () => host?.rejectPairing(id)),
    revoke: (id: string) => change(id, () => host?.revokePairing(id)),
  };
}
