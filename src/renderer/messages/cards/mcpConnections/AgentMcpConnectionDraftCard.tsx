import { Plug } from "lucide-react";
import { useState } from "react";
import { useDesktopAgentSessions } from "@/renderer/client/chats/chatSessionsStore";
import type { McpConnectionCommit } from "@/renderer/client/chats/confirmations";
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from "@/renderer/kit/Collapsible";
import { CardActions, CardButton, CardOutcome } from "../CardActions";
import { CardBody, CardFrame } from "../CardFrame";
import { useApprovalStatusSync } from "../cardState";
import type { CardProps } from "../cardTypes";
import { applyStatus, commit, connectionDraft, fetchStatus, tick } from "./connectionDraft";
import { DraftItemRow } from "./DraftItemRow";
import { Choice, McpAccessSettings } from "./McpAccessSettings";

const placements: Record<McpConnectionCommit["placement"], string> = {
  SESSION_ONLY: "仅本会话",
  BIND_AGENT: "绑当前数字员工",
  LIBRARY_ONLY: "只入库",
};

function ClosedDraft({ title, message }: { title: string; message: string }) {
  return (
    <CardFrame icon={Plug} title={title} inactive>
      <CardBody>
        <p>{message}</p>
      </CardBody>
    </CardFrame>
  );
}

/** Connections that an agent proposes, of which the user enables some or none. */
export function AgentMcpConnectionDraftCard({
  payload,
  sessionId,
}: CardProps<"mcp-connection-draft">) {
  const draft = connectionDraft(sessionId, payload);
  const state = draft.use();
  const { mode, selectedItemIds, placement, access, error } = state;
  const listed = useDesktopAgentSessions(({ bootstrap }) => bootstrap?.quickSwitchAgents) ?? [];
  // Coding agents on a computer have connections of their own.
  const agents = listed.filter(({ kind }) => kind !== "LOCAL_CLI_CONNECTOR");
  const [isDismissed, setIsDismissed] = useState(false);
  const isPending = mode === "pending";
  const isUnknown = mode === "unknown";
  useApprovalStatusSync(
    `${sessionId} ${payload.batchId}`,
    isUnknown || (isPending && !isDismissed),
    () => fetchStatus(state),
    (reply) => applyStatus(draft, reply),
  );

  if (mode === "expired") {
    return <ClosedDraft title="MCP 连接提议已失效" message="该草案已过期或已在其他端处理" />;
  }
  if (isPending && isDismissed) {
    return <ClosedDraft title="已忽略" message="你选择了暂不处理这条 MCP 连接提议。" />;
  }

  const isDone = mode === "done";
  const isBusy = mode === "loading";
  const isLocked = isBusy || isUnknown;
  const count = selectedItemIds?.length ?? 0;
  return (
    <CardFrame icon={Plug} title={isDone ? "MCP 连接已启用" : "MCP 连接确认"}>
      <CardBody>
        <p className="text-muted-foreground">
          勾选要启用的连接并选择落点，确认后将在下一轮对话可用。
        </p>
        {payload.items.map((item) => (
          <DraftItemRow
            key={item.itemId}
            item={item}
            selected={selectedItemIds?.includes(item.itemId)}
            disabled={!isPending}
            onSelect={(selected) => tick(draft, item.itemId, selected)}
          />
        ))}
        {!isDone && (
          <>
            <Choice
              caption="落点"
              labels={placements}
              value={placement}
              disabled={isLocked}
              onChange={(chosen) => draft.change({ placement: chosen })}
            />
            <Collapsible disabled={isLocked}>
              <CollapsibleTrigger>高级权限</CollapsibleTrigger>
              <CollapsibleContent className="pt-1">
                <McpAccessSettings
                  value={access}
                  users={[]}
                  agents={agents.map(({ id, name }) => ({ id, label: name }))}
                  disabled={isLocked}
                  onChange={(changed) => draft.change({ access: changed })}
                />
              </CollapsibleContent>
            </Collapsible>
          </>
        )}
      </CardBody>
      {isDone ? (
        <CardOutcome>已启用，将在下一轮对话可用</CardOutcome>
      ) : (
        <CardActions error={error}>
          <CardButton
            disabled={!sessionId || count === 0}
            running={isBusy && "确认中…"}
            onClick={() => commit(draft)}
          >
            确认启用{count > 0 && `（${count}）`}
          </CardButton>
          {!isUnknown && (
            <CardButton variant="outline" disabled={isBusy} onClick={() => setIsDismissed(true)}>
              暂不启用
            </CardButton>
          )}
        </CardActions>
      )}
    </CardFrame>
  );
}
