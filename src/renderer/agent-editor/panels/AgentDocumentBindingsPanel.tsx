import type { AgentPanelProps } from "./agentPanel";

/** The documents that an agent always remembers. */
export function AgentDocumentBindingsPanel(_: AgentPanelProps) {
  return null;
}
