interface BrowserLoginOrganization {
  id: string;
  name: string;
  slug: string;
  isDefault?: boolean;
  logoUrl: string | null;
}

interface BrowserLoginUser {
  id: string;
  email: string;
  displayName: string | null;
  avatarUrl: string | null;
}

/** The session that a sign-in through the system browser ends with. */
export interface BrowserLoginSession {
  accessToken: string;
  refreshToken: string;
  expiresAt: string;
  sessionId: string;
  activeOrganizationId: string | null;
  user: BrowserLoginUser | null;
  organizationName: string | null;
  organizations: BrowserLoginOrganization[];
}
