import type { AgentPanelProps } from "./agentPanel";

/** The projects that an agent may search. */
export function AgentProjectScopePanel(_: AgentPanelProps) {
  return null;
}
