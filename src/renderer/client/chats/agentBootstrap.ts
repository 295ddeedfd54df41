import { api } from "../requests";
import { withQuery } from "../servicePaths";
import {
  type FieldsOf,
  flagIfSaid,
  isTrue,
  listReader,
  readFields,
  readRows,
  recordReader,
  replyRecord,
  stringArray,
  strOrNull,
  textOf,
} from "../serviceRecords";

const textIfSaid = (value: unknown) => strOrNull(value) ?? undefined;

const promptFields = { label: textOf, text: textOf };

export type SuggestedPrompt = FieldsOf<typeof promptFields>;

export interface AgentWelcome {
  name: string;
  welcomeMessage?: string;
  suggestedPrompts?: SuggestedPrompt[];
}

const readWelcome: (value: unknown) => AgentWelcome | null = recordReader({
  name: textOf,
  welcomeMessage: textOf,
  suggestedPrompts: listReader(promptFields),
});

const agentFields = {
  id: textOf,
  name: textOf,
  slug: textOf,
  avatarUrl: strOrNull,
  /** "LOCAL_CLI_CONNECTOR" for a coding agent on somebody's computer. */
  kind: textOf,
  /** "SELF" for an agent that only its owner sees. */
  visibilityScope: textOf,
  localCli: recordReader({ provider: textOf, workspaceRoot: textOf, hostOnline: flagIfSaid }),
};

/** An agent that the user can switch a chat to. */
export type QuickSwitchAgent = FieldsOf<typeof agentFields>;

const bootstrapFields = {
  /** Missing or blank: a new chat begins with the default assistant. */
  landingAgentId: textIfSaid,
  /** Missing, like the greetings, in an organisation without agents. */
  defaultAssistantAgentId: textIfSaid,
  /** Whose greeting `agentWelcome` is. */
  welcomeForAgentId: textIfSaid,
  agentWelcome: readWelcome,
  defaultAssistantWelcome: readWelcome,
  recentSessionAgentRows: listReader({ agentId: textOf }),
  organizationName: textIfSaid,
  /** The connections that are chosen for this agent at first. */
  mcpConnectionIds: stringArray,
  /** That of the session that was asked about. */
  session: recordReader({ sessionAgentId: textOf }),
};

/** What a chat begins with: who answers, how they greet, and whom else the user may ask. */
export interface AgentBootstrap extends FieldsOf<typeof bootstrapFields> {
  quickSwitchAgents: QuickSwitchAgent[];
}

const endpointFields = {
  id: textOf,
  name: textOf,
  isDefault: isTrue,
  provider: textOf,
  modelName: textOf,
};

export type ModelEndpoint = FieldsOf<typeof endpointFields>;

const connectionFields = {
  id: textOf,
  label: textOf,
  enabled: flagIfSaid,
  /** Always there for every agent, and so never offered for choice. */
  isBuiltin: isTrue,
  /** The market's preset that it was made from. */
  presetKey: strOrNull,
  /** Whether it holds a credential. */
  hasBearer: flagIfSaid,
};

export type McpConnection = FieldsOf<typeof connectionFields>;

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
export async function getAgentBootstrap(
  about: { sessionId?: string; agentProfileId?: string } = {},
): Promise<AgentBootstrap> {
  const reply = await api.get(withQuery("/v1/agent/bootstrap", about));
  return {
    ...readFields(replyRecord(reply), bootstrapFields),
    quickSwitchAgents: readRows(reply, "quickSwitchAgents", agentFields),
  };
}

/** The agent with which the user's own chats begin. */
export const setPreferredPersonalAgent = (agentId: string) =>
  api.put("/v1/agent/preferred-personal", { agentId });

/** The organisation's own agents, without the coding agents on somebody's computer. */
export async function listOrganizationAgents() {
  const { quickSwitchAgents } = await getAgentBootstrap();
  return quickSwitchAgents.filter(({ kind }) => kind !== "LOCAL_CLI_CONNECTOR");
}

export async function listModelEndpoints() {
  const path = "/v1/model-endpoints";
  return readRows(await api.get(path), "endpoints", endpointFields);
}

export async function listMcpConnections() {
  const path = "/v1/mcp-connections/me";
  return readRows(await api.get(path), "connections", connectionFields);
}
