import type { LocalCliProvider } from "@/bridge/localCli";

export interface Agent {
  id: string;
  organizationId: string;
  name: string;
  slug: string;
  description: string;
  purpose: string;
  welcomeMessage: string | null;
  systemPrompt: string;
  kind: "AGENT" | "LOCAL_CLI_CONNECTOR" | "OFFICIAL_TEMPLATE";
  avatarUrl: string | null;
  suggestedPrompts: { label: string; text: string }[] | null;
  /** Null stands for the organisation's default endpoint. */
  modelEndpointId: string | null;
  mcpConnectionIds: string[];
  /** A connection without a key may use every tool. */
  mcpToolAllowlists: Record<string, string[]> | null;
  toolsConfig: CursorWorker | null;
  isEnabled: boolean;
  scopedToolAccess: boolean;
  isDefaultChatAgent: boolean;
  visibilityScope: "SELF" | "SUBJECTS" | "ORG";
  subjects: { subjectType: "USER" | "AGENT"; subjectId: string }[];
  createdById: string | null;
  createdAt: string;
  updatedAt: string;
  localCli: { provider: LocalCliProvider; workspaceRoot: string; hostId: string } | null;
  skillSlugs: string[];
  boundDocumentIds: string[];
  maxBindings: number;
  boundEvents: { eventId: string; isPrimary: boolean }[];
  projectIds: string[];
}

export interface CursorWorker {
  executor: "cursor_cloud";
  cursorCloud: {
    repos: { url: string; startingRef?: string; prUrl?: string }[];
    model?: { id: string };
    autoCreatePR?: boolean;
    hasCursorApiKey: boolean;
  };
}

export interface Schedule {
  id: string;
  agentId: string;
  cronExpression: string;
  taskPrompt: string | null;
  isEnabled: boolean;
  chatSessionId: string | null;
  nextRunAt: string | null;
  lastRunAt: string | null;
  lastRunStatus: string | null;
}

export interface AgentRun {
  id: string;
  agentId: string;
  status: "running" | "success" | "failed";
  trigger: "cron" | "webhook" | "comment" | "im" | "manual";
  startedAt: string | null;
  completedAt: string | null;
  output: string | null;
  error: string | null;
  chatSessionId: string | null;
  /** What the run was told to do. */
  input: string;
  /** A run of the sample data that ends when it has been read this often. */
  readsUntilDone?: number;
}

export interface BindingProposal {
  id: string;
  agentId: string;
  documentId: string;
  status: "PENDING" | "APPROVED" | "REJECTED";
}

export interface Embed {
  id: string;
  agentId: string;
  name: string;
  status: "DRAFT" | "ENABLED" | "DISABLED";
  welcomeMessage: string | null;
  origins: { origin: string }[];
  theme: {
    appearance: "light" | "dark";
    accentColor: string;
    density: "comfortable" | "compact";
    fontScale: "sm" | "md" | "lg";
    showBranding: boolean;
  } | null;
  visitorSessions: number;
}

type NewAgent = Pick<Agent, "id" | "organizationId" | "name" | "createdAt"> & Partial<Agent>;

export function completeAgent(written: NewAgent): Agent {
  return {
    slug: written.id,
    description: "",
    purpose: "",
    welcomeMessage: null,
    systemPrompt: "",
    kind: "AGENT",
    avatarUrl: `/avatars/${written.id}.svg`,
    suggestedPrompts: null,
    modelEndpointId: null,
    mcpConnectionIds: [],
    mcpToolAllowlists: null,
    toolsConfig: null,
    isEnabled: true,
    scopedToolAccess: false,
    isDefaultChatAgent: false,
    visibilityScope: "ORG",
    subjects: [],
    createdById: null,
    updatedAt: written.createdAt,
    localCli: null,
    skillSlugs: [],
    boundDocumentIds: [],
    maxBindings: 20,
    boundEvents: [],
    projectIds: [],
    ...written,
  };
}
