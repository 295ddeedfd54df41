import {
  type AgentBootstrap,
  type AgentWelcome,
  DEFAULT_AGENT_CHAT_SUGGESTIONS,
  type QuickSwitchAgent,
  resolveBootstrapLandingAgentId,
} from "@/renderer/client/chats/agentBootstrap";

const DESKTOP_RECENT_OTHER_AGENTS_LIMIT = 3;
const SUGGESTIONS_LIMIT = 4;
const ANY_AGENT = "今天需要我帮你做些什么？";

/** Who answers in a pane: the session's own agent, else the chosen one, else the first to greet. */
export function resolveDesktopEffectiveAgentId(pane: {
  bootstrap: AgentBootstrap | undefined;
  agentProfileId: string | null;
  sessionAgentId: string | null;
}) {
  const { bootstrap, agentProfileId, sessionAgentId } = pane;
  const landing = bootstrap && resolveBootstrapLandingAgentId(bootstrap);
  return sessionAgentId ?? agentProfileId ?? landing ?? null;
}

export function resolveDesktopAgentWelcomeForId(
  bootstrap: AgentBootstrap,
  agentId: string,
): AgentWelcome | null {
  if (agentId === bootstrap.welcomeForAgentId) return bootstrap.agentWelcome;
  const agent = bootstrap.quickSwitchAgents.find(({ id }) => id === agentId);
  const isDefault = agentId === bootstrap.defaultAssistantAgentId;
  return agent && !isDefault ? { name: agent.name } : bootstrap.defaultAssistantWelcome;
}

/** How the agent of an empty chat greets; the default assistant speaks for its organisation. */
export function resolveDesktopAgentEmptyGreeting(
  welcome: AgentWelcome | null | undefined,
  options: { organizationName?: string; isDefaultAssistant: boolean; fallback: string },
) {
  const name = welcome?.name.trim();
  if (!name) return options.fallback.trim() || ANY_AGENT;
  if (!options.isDefaultAssistant) return `你好，我是 ${name}`;
  const organization = options.organizationName?.trim();
  return organization ? `你好，我是${organization}的默认助手` : `你好，我是${name}`;
}

export function resolveDesktopAgentSuggestions(welcome: AgentWelcome | null | undefined) {
  const own = welcome?.suggestedPrompts ?? [];
  return (own.length > 0 ? own : DEFAULT_AGENT_CHAT_SUGGESTIONS).slice(0, SUGGESTIONS_LIMIT);
}

/** The agents that the user has talked to lately and can switch to, the latest first. */
export function resolveDesktopRecentOtherAgents(
  bootstrap: AgentBootstrap,
  currentAgentId: string | null,
): QuickSwitchAgent[] {
  const ids = new Set(bootstrap.recentSessionAgentRows.map(({ agentId }) => agentId.trim()));
  return [...ids]
    .filter((id) => id !== currentAgentId)
    .flatMap((id) => bootstrap.quickSwitchAgents.find((agent) => agent.id === id) ?? [])
    .slice(0, DESKTOP_RECENT_OTHER_AGENTS_LIMIT);
}
