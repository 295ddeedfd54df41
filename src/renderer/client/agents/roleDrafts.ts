import { web } from "../requests";

/** A post for an agent, described in the words of whoever needs it. */
export interface AgentRoleDraft {
  purpose: string;
  templateId: string;
  projectIds: string[];
  skillInstallationIds: string[];
  mcpConnectionIds: string[];
  schedule?: { cronExpression: string; taskPrompt: string };
  worksite?: { type: string; endpointId?: string; policyConfig: Record<string, unknown> };
}

/** Files a draft; answers the token by which an administrator confirms it, which is told only once. */
export const createAgentRoleDraft = (draft: AgentRoleDraft) =>
  web.post<{ confirmationToken: string }>("/api/agents/role-drafts", draft);
