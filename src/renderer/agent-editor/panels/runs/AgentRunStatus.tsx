import { isAgentRunSuccessStatus } from "@/renderer/client/agents/agentRuns";

export function AgentRunStatus({ status }: { status: string }) {
  if (isAgentRunSuccessStatus(status)) return <span className="text-success">成功</span>;
  if (status === "failed") return <span className="text-destructive">失败</span>;
  return <span className="text-link">运行中</span>;
}
