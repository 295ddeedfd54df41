import { appendAuditLog } from "../auditLog";
import type { RunTool } from "../calls/invocation";
import { settleApproval } from "../permissions/approvals";
import { needsMcpCallConfirmation, toolPermission } from "../permissions/permissions";
import { failureText } from "../secrets";
import { callTool } from "./stdioMcpHost";
import { decodeDesktopMcpToolName } from "./toolNames";

/** Calls a tool of a local server, once the user or the rules allow it. */
export const runMcpTool: RunTool = async (invocation) => {
  const { tool, args, permissionMode, stopped, signedOut } = invocation;
  const ownName = decodeDesktopMcpToolName(tool)?.tool ?? "";
  const summary = `MCP call: ${tool}`;
  const permission = toolPermission(ownName, tool);
  const approved = await settleApproval(
    invocation,
    needsMcpCallConfirmation(ownName, permission, permissionMode),
    () => ({ kind: "mcp_call", tool, permission, input: args, summary }),
  );
  const note = (text: string) =>
    appendAuditLog({ kind: "mcp_call", tool, approved, summary: text });
  if (!approved) {
    note(summary);
    return "用户拒绝了本机 MCP 调用 / User rejected local MCP tool call";
  }
  try {
    const result = await callTool(tool, args, AbortSignal.any([stopped, signedOut]));
    note(summary);
    return result;
  } catch (failure) {
    note(`MCP call failed: ${tool} (${failureText(failure)})`);
    throw failure;
  }
};
