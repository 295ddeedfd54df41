/** What the panels of an agent get. Each keeps its own lists and stores its changes at once. */
export interface AgentPanelProps {
  agentId: string;
  /** The user may look at everything and change nothing. */
  readOnly: boolean;
}
