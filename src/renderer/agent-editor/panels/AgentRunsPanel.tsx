import type { AgentPanelProps } from "./agentPanel";

/** What an agent has done, and a run by hand. */
export function AgentRunsPanel(_: AgentPanelProps) {
  return null;
}
