import type { PublicHostState, RegistrationWishes } from "@/bridge/localExecutor";
import { resolveDeviceDisplayName } from "../deviceName";
import { desktop } from "./desktop";
import { parseJsonObject, textOf } from "./json";
import { failureText, keepSecret } from "./secrets";
import { callService, parseReply, ServiceError } from "./service";
import { heldSignIn, isSameScope, type ServiceScope } from "./signIn";
import { thisComputer } from "./thisComputer";
import { buildDesktopToolsManifest } from "./toolsManifest";

const HOST_IDENTITY_STORE_KEY = "zavik.desktop.hostIdentity";
const REFRESH_TOKEN_KEY = "zavik.desktop.refreshToken";

type Owner = Omit<ServiceScope, "apiBaseUrl">;

/**
 * Each person has a registration in each organisation, with the phones that may use it. It outlives
 * a sign-out, so that the next one finds the same computer at the service. A second computer to which
 * all this is copied has a place of its own, and registers.
 */
const placeOf = (owner: Owner) => [sharedPlaceOf(owner), thisComputer()].filter(Boolean).join(":");

const sharedPlaceOf = ({ personId, organizationId }: Owner) =>
  `${HOST_IDENTITY_STORE_KEY}:${personId}:${organizationId}`;

const CAPABILITIES = {
  workspace_list: true,
  workspace_read: true,
  workspace_write: true,
  shell_run: true,
  mcp_host: true,
};

/** This computer's registration for one person in one organisation. */
export interface HostIdentity extends Omit<PublicHostState, "computer">, ServiceScope {
  hostCredential: string;
}

let hostIdentity: HostIdentity | null = null;

/** At the start, with nobody signed in, the registration of an earlier version is nobody's. */
export function dropUnownedIdentity(): void {
  const { secureStore } = desktop;
  if (!secureStore.get(HOST_IDENTITY_STORE_KEY) || secureStore.get(REFRESH_TOKEN_KEY)) return;
  secureStore.delete(HOST_IDENTITY_STORE_KEY);
}

/**
 * Otherwise it belongs to the first sign-in that the page lends, which is older than the start. One that
 * was kept for whatever computer has the files belongs to the first that asks for it.
 */
function claimEarlierIdentity(scope: ServiceScope): void {
  const { secureStore } = desktop;
  for (const earlier of [HOST_IDENTITY_STORE_KEY, sharedPlaceOf(scope)]) {
    const text = secureStore.get(earlier);
    const organizationId = textOf(parseJsonObject(text ?? "")?.organizationId);
    const place = placeOf({ ...scope, organizationId });
    if (!text || place === earlier) continue;
    secureStore.set(place, text);
    try {
      secureStore.delete(earlier);
    } catch (error) {
      // On a full disk it goes on for this run, and is claimed again at the next start.
      console.warn("[local-executor] earlier registration not removed", failureText(error));
    }
  }
}

function readStoredHostIdentity(scope: ServiceScope): HostIdentity | null {
  claimEarlierIdentity(scope);
  const stored = parseJsonObject(desktop.secureStore.get(placeOf(scope)) ?? "");
  const hostId = textOf(stored?.hostId);
  const hostCredential = textOf(stored?.hostCredential);
  if (!hostId || !hostCredential || textOf(stored?.apiBaseUrl) !== scope.apiBaseUrl) return null;
  keepSecret(hostCredential);
  return {
    hostId,
    hostCredential,
    personId: scope.personId,
    organizationId: scope.organizationId,
    apiBaseUrl: scope.apiBaseUrl,
    displayName: textOf(stored?.displayName).trim() || resolveDeviceDisplayName(),
    remoteControlEnabled: Boolean(stored?.remoteControlEnabled),
  };
}

/** The registration for the present sign-in, as far as this computer knows of one. */
export function knownHostIdentity(): HostIdentity | null {
  const signIn = heldSignIn();
  if (!signIn) return null;
  if (!hostIdentity || !isSameScope(hostIdentity, signIn)) {
    hostIdentity = readStoredHostIdentity(signIn);
  }
  return hostIdentity;
}

function keepHostIdentity(identity: HostIdentity): HostIdentity {
  keepSecret(identity.hostCredential);
  desktop.secureStore.set(placeOf(identity), JSON.stringify(identity));
  const signIn = heldSignIn();
  // The user may have left the organisation while it answered.
  if (signIn && isSameScope(identity, signIn)) hostIdentity = identity;
  return identity;
}

async function registerNewHost(
  scope: ServiceScope,
  remoteControlEnabled: boolean,
): Promise<HostIdentity> {
  const displayName = resolveDeviceDisplayName();
  const toolsManifest = buildDesktopToolsManifest();
  const reply = await callService(scope, {
    name: "host register",
    path: "/v1/desktop/hosts/register",
    body: {
      displayName,
      platform: process.platform,
      appVersion: desktop.appVersion,
      capabilities: CAPABILITIES,
      toolsManifest,
      remoteControlEnabled,
    },
  });
  const { hostId, hostCredential } = parseReply(reply);
  if (!textOf(hostId) || !textOf(hostCredential)) {
    throw new Error("host register response missing host credentials");
  }
  return keepHostIdentity({
    hostId: textOf(hostId),
    hostCredential: textOf(hostCredential),
    personId: scope.personId,
    organizationId: scope.organizationId,
    apiBaseUrl: scope.apiBaseUrl,
    displayName,
    remoteControlEnabled,
  });
}

let registration: { scope: ServiceScope; outcome: Promise<HostIdentity> } | null = null;

/** Whoever asks while a registration runs shares its outcome, whatever its wishes. */
function registerOnce(scope: ServiceScope, remoteControlEnabled: boolean): Promise<HostIdentity> {
  if (registration && isSameScope(registration.scope, scope)) return registration.outcome;
  const running = { scope, outcome: registerNewHost(scope, remoteControlEnabled) };
  registration = running;
  const forget = () => {
    if (registration === running) registration = null;
  };
  running.outcome.then(forget, forget);
  return running.outcome;
}

export const hostPath = ({ hostId }: HostIdentity, ...segments: string[]): string =>
  ["", "v1", "desktop", "hosts", hostId, ...segments].map(encodeURIComponent).join("/");

async function applyHostRemoteControlEnabled(
  identity: HostIdentity,
  remoteControlEnabled: boolean,
): Promise<HostIdentity> {
  try {
    await callService(identity, {
      name: "host patch",
      method: "PATCH",
      path: hostPath(identity),
      body: { remoteControlEnabled },
    });
  } catch (error) {
    if (!(error instanceof ServiceError && error.status === 404)) throw error;
    return replaceHostIdentity(identity, remoteControlEnabled);
  }
  return keepHostIdentity({ ...identity, remoteControlEnabled });
}

/** Registers this computer unless it is registered. Null without a usable sign-in. */
export async function ensureHostIdentity({
  forceReregister,
  remoteControlEnabled,
}: RegistrationWishes = {}): Promise<HostIdentity | null> {
  const signIn = heldSignIn();
  if (!signIn?.accessToken || !signIn.organizationId) return null;
  if (forceReregister) {
    hostIdentity = null;
    desktop.secureStore.delete(placeOf(signIn));
  }
  const known = knownHostIdentity();
  if (!known) return registerOnce(signIn, remoteControlEnabled ?? true);
  if ((remoteControlEnabled ?? known.remoteControlEnabled) === known.remoteControlEnabled) {
    return known;
  }
  return applyHostRemoteControlEnabled(known, !known.remoteControlEnabled);
}

export async function requireHostIdentity(wishes?: RegistrationWishes): Promise<HostIdentity> {
  const identity = await ensureHostIdentity(wishes);
  if (!identity) throw new Error("host is not registered");
  return identity;
}

/**
 * Registers this computer anew, since the service no longer knows a registration. Whoever hears of
 * that late finds it replaced already.
 */
export function replaceHostIdentity(
  forgotten: HostIdentity,
  remoteControlEnabled?: boolean,
): Promise<HostIdentity> {
  if (knownHostIdentity()?.hostId !== forgotten.hostId) {
    return requireHostIdentity({ remoteControlEnabled });
  }
  return requireHostIdentity({
    forceReregister: true,
    remoteControlEnabled: remoteControlEnabled ?? forgotten.remoteControlEnabled,
  });
}

/** The credential stays in the host. */
export const publicStateOf = (identity: HostIdentity | null): PublicHostState | null =>
  identity && {
    hostId: identity.hostId,
    displayName: identity.displayName,
    remoteControlEnabled: identity.remoteControlEnabled,
    computer: thisComputer(),
  };
