import type { AgentPanelProps } from "./agentPanel";

/** The channels in which an agent answers. */
export function AgentWorksitesPanel(_: AgentPanelProps) {
  return null;
}
