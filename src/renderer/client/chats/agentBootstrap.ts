import type { LocalCliProvider } from "@/bridge/localCli";
import { api } from "../requests";
import { withQuery } from "../servicePaths";
import { replyRecords } from "../serviceRecords";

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
  /** Missing, like the greetings, in an organisation without agents. */
  defaultAssistantAgentId?: string;
  /** Whose greeting `agentWelcome` is. */
  welcomeForAgentId?: string;
  agentWelcome?: AgentWelcome;
  defaultAssistantWelcome?: AgentWelcome;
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

/** For an agent whose greeting suggests nothing. */
export const DEFAULT_AGENT_CHAT_SUGGESTIONS: readonly SuggestedPrompt[] = [
  { label: "介绍一下你能做什么", text: "请介绍一下你能帮我做什么？" },
  { label: "帮我分析最近的动态", text: "帮我分析一下最近工作区的动态和趋势。" },
  { label: "如何配置 MCP 工具", text: "如何在这里配置和使用 MCP 工具？" },
  { label: "总结今日重要内容", text: "请帮我总结今天最重要的内容和待办事项。" },
];

/** The agent that a new chat begins with when the user has chosen none, if there is one. */
export function resolveBootstrapLandingAgentId(bootstrap: AgentBootstrap) {
  return bootstrap.landingAgentId?.trim() || bootstrap.defaultAssistantAgentId || undefined;
}

/** Which label an empty chat shows about who else sees the agent. */
export function resolveChatVisibilityAffordance(agent: {
  visibilityScope?: string;
  isDefaultAssistant: boolean;
}) {
  if (agent.visibilityScope === "SELF") return "self";
  return agent.isDefaultAssistant ? "org-default" : null;
}

/** Of a chat, or of a new one with this agent. */
export function getAgentBootstrap(about: { sessionId?: string; agentProfileId?: string } = {}) {
  return api.get<AgentBootstrap>(withQuery("/v1/agent/bootstrap", about));
}

/** The agent with which the user's own chats begin. */
export const setPreferredPersonalAgent = (agentId: string) =>
  api.put("/v1/agent/preferred-personal", { agentId });

/** The organisation's own agents, without the coding agents on somebody's computer. */
export async function listOrganizationAgents() {
  const agents = replyRecords<QuickSwitchAgent>(await getAgentBootstrap(), "quickSwitchAgents");
  return agents.filter(({ kind }) => kind !== "LOCAL_CLI_CONNECTOR");
}

export async function listModelEndpoints() {
  const path = "/v1/model-endpoints";
  return replyRecords<ModelEndpoint>(await api.get(path), "endpoints");
}

export async function listMcpConnections() {
  const path = "/v1/mcp-connections/me";
  return replyRecords<McpConnection>(await api.get(path), "connections");
}
