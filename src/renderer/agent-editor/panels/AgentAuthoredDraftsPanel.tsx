import type { AgentPanelProps } from "./agentPanel";

/** The documents that an agent has written and nobody has published. */
export function AgentAuthoredDraftsPanel(_: AgentPanelProps) {
  return null;
}
