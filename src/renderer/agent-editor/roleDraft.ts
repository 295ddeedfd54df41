/** A post for an agent, described in the words of whoever needs it. */
export interface AgentRoleDraft {
  purpose: string;
  templateId: string;
  projectIds: string[];
  skillInstallationIds: string[];
  mcpConnectionIds: string[];
  schedule?: { cronExpression: string; taskPrompt: string };
  worksite?: { type: string; policyConfig: Record<string, unknown> };
}

/** Without projects of its own an agent would see all, and on a schedule nobody watches it. */
export function classifyDraftRisk({ projectIds, schedule }: AgentRoleDraft) {
  return projectIds.length === 0 || schedule ? "REQUIRES_APPROVAL" : "SAFE";
}

/** What the agent would get, line by line. */
export function calculatePermissionDiff(draft: AgentRoleDraft) {
  const { projectIds, skillInstallationIds, mcpConnectionIds, schedule, worksite } = draft;
  return [
    `${projectIds.length} 个服务项目`,
    `${skillInstallationIds.length} 个已批准 Skill`,
    `${mcpConnectionIds.length} 个 MCP 连接`,
    ...(schedule ? [`定时任务：${schedule.cronExpression}`] : []),
    ...(worksite ? [`交付渠道：${worksite.type}`] : []),
  ];
}
