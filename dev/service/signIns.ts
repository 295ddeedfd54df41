import { sign } from "../key.mjs";
import { newId, select, store, timeOfChange } from "./store/store";

const HOUR = 3_600_000;

type Kind = "access" | "refresh";

/**
 * A token says in clear whose it is and until when it holds, and is signed, so that a sign-in
 * survives a restart of this service and nobody else can write one.
 */
interface Token {
  kind: Kind;
  userId: string;
  sessionId: string;
  expiresAt: number;
  issuedAt: number;
}

const refusedUntil: Record<Kind, number> = { access: 0, refresh: 0 };

function issue(kind: Kind, userId: string, sessionId: string, expiresAt: number): string {
  const claims = [kind, userId, sessionId, expiresAt, Date.parse(timeOfChange())].join(".");
  return `${claims}.${sign(claims)}`;
}

/** Reads a token that is still good for a call; null for any other text. */
export function readToken(kind: Kind, text: string): Token | null {
  const [, claims = "", signature] = /^(.*)\.(.*)$/s.exec(text) ?? [];
  const [named, userId = "", sessionId = "", expires, issued] = claims.split(".");
  const token = { kind, userId, sessionId, expiresAt: Number(expires), issuedAt: Number(issued) };
  const holds =
    signature === sign(claims) &&
    named === kind &&
    store.user.has(userId) &&
    token.expiresAt > Date.now() &&
    token.issuedAt > refusedUntil[kind] &&
    !store.signInSession.get(sessionId)?.endedAt;
  return holds ? token : null;
}

/** Signs a person in; the reply holds all that a client keeps of a sign-in. */
export function signIn(userId: string, device = {}, expiresAt = Date.now() + HOUR) {
  const sessionId = newId("sig");
  store.signInSession.set(sessionId, { id: sessionId, userId, device, endedAt: null });
  return {
    accessToken: issue("access", userId, sessionId, expiresAt),
    refreshToken: issue("refresh", userId, sessionId, Date.now() + 90 * 24 * HOUR),
    expiresAt: new Date(expiresAt).toISOString(),
    sessionId,
    ...organizationsOf(userId),
    user: store.user.get(userId),
  };
}

export function refreshAccess({ userId, sessionId }: Token) {
  const expiresAt = Date.now() + HOUR;
  return {
    accessToken: issue("access", userId, sessionId, expiresAt),
    expiresAt: new Date(expiresAt).toISOString(),
  };
}

export function endSignIn({ userId, sessionId }: Token): void {
  const session = store.signInSession.get(sessionId);
  const endedAt = timeOfChange();
  store.signInSession.set(sessionId, { id: sessionId, userId, device: {}, ...session, endedAt });
}

/** Refuses the access tokens issued so far, and on request the refresh tokens as well. */
export function revokeTokens(kind: Kind): void {
  refusedUntil.access = Date.parse(timeOfChange());
  if (kind === "refresh") refusedUntil.refresh = refusedUntil.access;
}

export function organizationsOf(userId: string) {
  const own = select(store.membership, (membership) => membership.userId === userId);
  return {
    organizations: own.map(({ organizationId, role, isDefault }) => ({
      ...store.organization.get(organizationId),
      role,
      isDefault,
    })),
    activeOrganizationId: own.find((membership) => membership.isDefault)?.organizationId ?? null,
  };
}
