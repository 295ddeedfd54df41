import type { AgentRoleDraft } from "@/renderer/client/roleDrafts";

/** What a draft may ask for besides what it lists. */
interface WiderAccess {
  unattendedMcp?: boolean;
  allowUnattendedMcp?: boolean;
  mcpAccessMode?: string;
  broadProjectAccess?: boolean;
  privilegeLikeMcp?: boolean;
}

/** Without projects of its own an agent would see all, and on a schedule nobody watches it. */
export function classifyDraftRisk(draft: AgentRoleDraft & WiderAccess) {
  const isUnattended =
    draft.unattendedMcp || draft.allowUnattendedMcp || draft.mcpAccessMode === "UNATTENDED";
  const seesAll = draft.broadProjectAccess || draft.projectIds.length === 0;
  const needsApproval = isUnattended || seesAll || draft.schedule || draft.privilegeLikeMcp;
  return needsApproval ? "REQUIRES_APPROVAL" : "SAFE";
}

/** The risk of a draft, and what the agent would get, line by line. */
export function calculatePermissionDiff(draft: AgentRoleDraft & WiderAccess) {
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
