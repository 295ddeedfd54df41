import type { McpAccess } from "@/renderer/client/chats/confirmations";

/** The switch that opens a connection to agents while nobody is in the conversation. */
export const MCP_UNATTENDED_LABEL = "定时/Webhook 可用";
export const MCP_UNATTENDED_SCHEDULE_WARNING = `已有定时任务，但下方连接尚未开启「${MCP_UNATTENDED_LABEL}」。`;

/** What to ask before access to a connection is changed so; null for a change without risk. */
export function riskConfirmMessage(change: Partial<McpAccess>) {
  if (change.visibilityScope === "ORG") {
    return "设为「全组织」后，组织成员均可使用此连接。确定继续？";
  }
  if (change.discoverability === "ORG_CATALOG") {
    return "开启组织内可发现后，未授权成员可在脱敏目录中看到此连接。确定继续？";
  }
  if (change.allowUnattended) {
    return `开启「${MCP_UNATTENDED_LABEL}」后，获授权的数字员工可在无人类会话时调用此连接。确定继续？`;
  }
  if (change.credentialMode === "PER_SUBJECT") {
    return "切换为各备凭据后，每个主体需单独录入凭据。确定继续？";
  }
  if (change.credentialMode === "SHARED") {
    return "切换为共享凭据后，将复用连接级凭据。确定继续？";
  }
  return null;
}
