import type { AgentRoleDraft } from "@/renderer/client/agents/roleDrafts";

/** Without projects of its own an agent would see all, and on a schedule nobody watches it. */
const classifyDraftRisk = ({ projectIds, schedule }: AgentRoleDraft) =>
  projectIds.length === 0 || schedule ? "REQUIRES_APPROVAL" : "SAFE";

/** The risk of a draft, and what the agent would get, line by line. */
export function calculatePermissionDiff(draft: AgentRoleDraft) {
  const { projectIds, skillInstallationIds, mcpConnectionIds, schedule, worksite } = draft;
  const additions = [
    `${projectIds.length} 个服务项目`,
    `${skillInstallationIds.length} 个已批准 Skill`,
    `${mcpConnectionIds.length} 个 MCP 连接`,
    ...(schedule ? [`定时任务：${schedule.cronExpression}`] : []),
    ...(worksite ? [`交付渠道：${worksite.type}`] : []),
  ];
  return { risk: classifyDraftRisk(draft), additions };
}
