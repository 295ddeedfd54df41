import { api } from "./requests";
import { servicePath, withQuery } from "./servicePaths";

// Computers whose agents are led from elsewhere, as another client of the user sees them. What a
// computer itself says to the service, its host says.

export const listDesktopHosts = () => api.get("/v1/desktop/hosts");

export const pairDesktopHost = (pairing: object) => api.post("/v1/desktop/hosts/pair", pairing);

export const listDesktopHostPairings = (hostId: string, clientDeviceId?: string) =>
  api.get(withQuery(servicePath`/v1/desktop/hosts/${hostId}/pairings`, { clientDeviceId }));

const pairingPath = (hostId: string, pairingId: string) =>
  servicePath`/v1/desktop/hosts/${hostId}/pairings/${pairingId}`;

/** Takes back a pairing that nobody has agreed to yet. */
export const cancelDesktopHostPairing = (hostId: string, pairingId: string) =>
  api.post(`${pairingPath(hostId, pairingId)}/cancel`);

export const revokeDesktopHostPairing = (hostId: string, pairingId: string) =>
  api.delete(pairingPath(hostId, pairingId));

/** What agents ask the user before they act on a computer. */
export const listDesktopApprovals = (about: { hostId?: string; sessionId?: string } = {}) =>
  api.get(withQuery("/v1/desktop/approvals", about));

export const decideDesktopApproval = (approvalId: string, decision: object) =>
  api.post(servicePath`/v1/desktop/approvals/${approvalId}/decide`, decision);
