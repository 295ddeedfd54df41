import type { AgentPanelProps } from "./agentPanel";

/** The events that an agent always remembers. */
export function AgentEventBindingsPanel(_: AgentPanelProps) {
  return null;
}
