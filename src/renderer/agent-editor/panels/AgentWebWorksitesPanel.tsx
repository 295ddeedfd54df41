import type { AgentPanelProps } from "./agentPanel";

/** The web pages on which an agent answers. */
export function AgentWebWorksitesPanel(_: AgentPanelProps) {
  return null;
}
