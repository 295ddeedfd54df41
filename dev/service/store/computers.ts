/** A person's computer that runs tools for agents. */
export interface Host {
  id: string;
  organizationId: string;
  userId: string;
  hostCredential: string;
  displayName: string;
  platform: "darwin" | "win32" | "linux";
  appVersion: string;
  capabilities: Record<string, boolean>;
  toolsManifest: object;
  remoteControlEnabled: boolean;
  /** When it registered or asked for work last. */
  seenAt: string;
}

export interface Pairing {
  id: string;
  hostId: string;
  setupCode: string;
  expiresAt: string;
  status: "pending" | "approved" | "rejected";
  clientDeviceId?: string;
  clientLabel?: string;
  clientPlatform?: string;
}

export interface Approval {
  id: string;
  hostId: string;
  requestId: string;
  sessionId: string;
  tool: string;
  argsPreview: unknown;
  status: "pending" | "approved" | "rejected";
}
