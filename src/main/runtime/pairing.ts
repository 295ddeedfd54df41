import type { HostPairing, HostPairingSession } from "@/bridge/pairing";
import { objectsOf } from "./json";
import {
  type HostIdentity,
  hostPath,
  replaceHostIdentity,
  requireHostIdentity,
} from "./registration";
import { callService, parseReply, ServiceError } from "./service";

/** Lets another device, such as the user's phone, ask to use this computer. */
export async function createLocalExecutorPairingSession(): Promise<HostPairingSession> {
  const identity = await requireHostIdentity({ remoteControlEnabled: true });
  const reply = await callService(identity, {
    name: "pairing session",
    path: hostPath(identity, "pairing-sessions"),
  });
  return parseReply(reply) as unknown as HostPairingSession;
}

async function listPairings(identity: HostIdentity): Promise<HostPairing[]> {
  const reply = await callService(identity, {
    name: "pairings list",
    method: "GET",
    path: hostPath(identity, "pairings"),
  });
  return objectsOf(parseReply(reply).pairings) as unknown as HostPairing[];
}

/** A service that has forgotten this computer gets to know it again. */
export async function listLocalExecutorPairings(): Promise<HostPairing[]> {
  const identity = await requireHostIdentity();
  try {
    return await listPairings(identity);
  } catch (error) {
    if (!(error instanceof ServiceError && error.status === 404)) throw error;
    return listPairings(await replaceHostIdentity(identity, true));
  }
}

/** Only the computer itself, which holds the credential, can let a device in. */
async function decidePairing(pairingId: string, decision: "approve" | "reject") {
  const identity = await requireHostIdentity();
  await callService(identity, {
    name: `pairing ${decision}`,
    path: hostPath(identity, "pairings", pairingId, decision),
    headers: { hostCredential: identity.hostCredential },
  });
}

export const approveLocalExecutorPairing = (id: string) => decidePairing(id, "approve");
export const rejectLocalExecutorPairing = (id: string) => decidePairing(id, "reject");

export async function revokeLocalExecutorPairing(pairingId: string): Promise<void> {
  const identity = await requireHostIdentity();
  await callService(identity, {
    name: "pairing revoke",
    method: "DELETE",
    path: hostPath(identity, "pairings", pairingId),
  });
}
