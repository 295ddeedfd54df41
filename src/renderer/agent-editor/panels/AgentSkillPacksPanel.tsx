import type { AgentPanelProps } from "./agentPanel";

/** The skills that an agent works by. */
export function AgentSkillPacksPanel(_: AgentPanelProps) {
  return null;
}
