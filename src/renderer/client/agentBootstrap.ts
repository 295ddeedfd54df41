import type { LocalCliProvider } from "@/bridge/localCli";

export interface SuggestedPrompt {
  label: string;
  text: string;
}

export interface AgentWelcome {
  name: string;
  welcomeMessage?: string;
  suggestedPrompts?: SuggestedPrompt[];
}

/** An agent that the user can switch a chat to. */
export interface QuickSwitchAgent {
  id: string;
  name: string;
  slug: string;
  avatarUrl: string | null;
  /** "LOCAL_CLI_CONNECTOR" for a coding agent on somebody's computer. */
  kind: string;
  /** "SELF" for an agent that only its owner sees. */
  visibilityScope: string;
  localCli?: { provider: LocalCliProvider; workspaceRoot: string; hostOnline: boolean };
}

/** What a chat begins with: who answers, how they greet, and whom else the user may ask. */
export interface AgentBootstrap {
  /** Missing or blank: a new chat begins with the default assistant. */
  landingAgentId?: string;
  defaultAssistantAgentId: string;
  /** Whose greeting `agentWelcome` is. */
  welcomeForAgentId: string;
  agentWelcome: AgentWelcome;
  defaultAssistantWelcome: AgentWelcome;
  quickSwitchAgents: QuickSwitchAgent[];
  recentSessionAgentRows: { agentId: string }[];
  organizationName?: string;
  /** The connections that are chosen for this agent at first. */
  mcpConnectionIds: string[];
  session?: { sessionAgentId: string };
}

export interface ModelEndpoint {
  id: string;
  name: string;
  isDefault: boolean;
  provider: string;
  modelName: string;
}

export interface McpConnection {
  id: string;
  label: string;
  enabled: boolean;
  /** Always there for every agent, and so never offered for choice. */
  isBuiltin: boolean;
  /** The market's preset that it was made from. */
  presetKey: string | null;
  /** Whether it holds a credential. */
  hasBearer: boolean;
}
