export interface ModelEndpoint {
  id: string;
  organizationId: string;
  name: string;
  isDefault: boolean;
  provider: string;
  modelName: string;
}

export interface McpConnection {
  id: string;
  organizationId: string;
  label: string;
  enabled: boolean;
  isBuiltin: boolean;
  presetKey: string | null;
  /** Whether it holds a credential. */
  hasBearer: boolean;
  tools: McpTool[];
  /** A tool that its server offers from the second probe on. */
  comingTool?: McpTool;
  /** Why a probe of it fails. */
  fault?: string;
}

export interface McpTool {
  name: string;
  description: string;
}

/** A connection that the market offers. */
export interface ConnectionPreset {
  id: string;
  key: string;
  label: string;
  description: string;
  category: string;
  iconUrl: string;
  authKind: "oauth" | "manual";
  /** Missing: offered to every organisation. */
  onlyFor?: string;
}

/** A skill that the market offers. */
export interface Skill {
  id: string;
  slug: string;
  name: string;
  description: string;
  category: string;
  latestVersion: string;
  rootPath: string;
}

/** A skill installed in an organisation. */
export interface SkillPack {
  id: string;
  organizationId: string;
  skillSlug: string;
  pinnedVersion: string;
  status: "active" | "upgradable" | "detached";
  visibilityScope: "SELF" | "SUBJECTS" | "ORG";
  nodes: { id: string; path: string; role: "entry" | "file"; mode: "local" | "ref" }[];
}

/** A skill that an agent may take from the organisation's documents. */
export interface DirectorySkill {
  id: string;
  agentId: string;
  entryDocumentId: string;
  name: string;
  description: string;
  installed: boolean;
  rootPath: string;
  documentIds: string[];
}

export interface ConnectorCredential {
  id: string;
  organizationId: string;
  connectorKey: string;
  label: string;
  status: "ACTIVE" | "REVOKED";
  materials: { capabilityKey: string; status: "ACTIVE" | "EXPIRED"; expiresAt: string | null }[];
  connectionStatus: "CONNECTED" | "ERROR" | "CONNECTING";
  inboundAgentId: string | null;
  grants: { agentId: string; capabilityKeys: string[]; status: "ACTIVE" | "REVOKED" }[];
}
