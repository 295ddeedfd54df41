import type { ServiceCredentials } from "../http";
import { sendJson } from "../requests";

interface AgentChatFeedback {
  sessionId: string;
  runId?: string;
  agentSlug?: string;
  messageId?: string;
  note?: string;
  clientPlatform: "electron";
}

/** Sends what the user thinks of an agent's answer. */
export function submitAgentChatFeedback(
  baseUrl: string,
  credentials: ServiceCredentials,
  feedback: AgentChatFeedback,
) {
  const body = { source: "agent-chat", ...feedback };
  return sendJson("POST", baseUrl, "/v1/feedback", credentials, body);
}
