import { web } from "../requests";

interface AgentChatFeedback {
  sessionId: string;
  runId?: string;
  agentSlug?: string;
  messageId?: string;
  note?: string;
  clientPlatform: "electron";
}

/** Sends what the user thinks of an agent's answer; other `/v1/` calls go to the runtime API. */
export function submitAgentChatFeedback(feedback: AgentChatFeedback) {
  return web.post("/v1/feedback", { source: "agent-chat", ...feedback });
}
