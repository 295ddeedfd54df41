import type { AgentPanelProps } from "./agentPanel";

/** When an agent works by itself. */
export function AgentSchedulesPanel(_: AgentPanelProps) {
  return null;
}
