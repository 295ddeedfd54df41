import { api } from "../requests";

interface AgentChatFeedback {
  sessionId: string;
  runId?: string;
  agentSlug?: string;
  messageId?: string;
  note?: string;
  clientPlatform: "electron";
}

/** Sends what the user thinks of an agent's answer. */
export function submitAgentChatFeedback(feedback: AgentChatFeedback) {
  return api.post("/v1/feedback", { source: "agent-chat", ...feedback });
}
