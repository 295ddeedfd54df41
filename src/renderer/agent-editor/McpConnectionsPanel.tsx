import { Plug } from "lucide-react";
import { useState } from "react";
import { listMcpConnections, type McpConnection } from "@/renderer/client/chats/agentBootstrap";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { ORG_CONNECTIONS_PATH, ORG_MARKET_PATH } from "@/renderer/client/links/organizationPages";
import { WebLink } from "@/renderer/client/links/WebLink";
import { useLoaded, useRenewed } from "@/renderer/client/loading";
import {
  MCP_UNATTENDED_LABEL,
  MCP_UNATTENDED_SCHEDULE_WARNING,
} from "@/renderer/client/mcpAccess/accessRisks";
import type { McpProbeState } from "@/renderer/client/mcpAccess/connectionTools";
import { Badge } from "@/renderer/kit/Badge";
import { Button } from "@/renderer/kit/Button";
import { Collapsible, CollapsibleContent, FoldTrigger } from "@/renderer/kit/Collapsible";
import { LongList } from "@/renderer/kit/LongList";
import { Spinner, SpokenStatus } from "@/renderer/kit/Status";
import { Switch } from "@/renderer/kit/Switch";
import { AgentEditEmpty, AgentEditSectionHeading } from "./AgentEditSection";
import { AgentMcpToolAllowlist } from "./AgentMcpToolAllowlist";
import { snapshotKey } from "./agentFormValues";
import type { McpToolAllowlists } from "./toolAllowlists";
import type { AgentFormState } from "./useAgentForm";

const linkClasses = "text-link text-xs hover:underline";

/** Which of the organisation's connections the agent may use, and which of their tools. */
export function McpConnectionsPanel({ form }: { form: AgentFormState }) {
  const { saved, values, schedules } = form;
  const loaded = useRenewed(useLoaded(saved.id, listMcpConnections));
  const connections = loaded.value ?? [];
  const { mcpConnectionIds, mcpToolAllowlists } = values;
  const isChanged =
    snapshotKey({ ...saved, mcpConnectionIds, mcpToolAllowlists }) !== snapshotKey(saved);
  const chosen = connections.filter(({ id }) => mcpConnectionIds.includes(id)).length;
  const worksByItself = schedules.value?.some(({ isEnabled }) => isEnabled);
  return (
    <section className="grid grid-cols-1 gap-2">
      <AgentEditSectionHeading
        title="外部工具"
        description={isChanged ? "有未保存更改" : "授权后可调用这些系统，保存时生效。"}
        action={
          <>
            <WebLink href={ORG_MARKET_PATH} className={linkClasses}>
              去市场引入更多连接
            </WebLink>
            <WebLink href={ORG_CONNECTIONS_PATH} className={linkClasses}>
              管理连接
            </WebLink>
          </>
        }
      />
      <LoadedContent
        of={loaded}
        empty={
          connections.length === 0 && (
            <AgentEditEmpty>
              暂无可用工具，请先配置连接，或{" "}
              <WebLink href={ORG_MARKET_PATH} className="text-link hover:underline">
                去市场引入
              </WebLink>
              。
            </AgentEditEmpty>
          )
        }
      >
        <Collapsible>
          <FoldTrigger className="h-8">
            <b>连接列表</b>
            <span className="text-muted-foreground">
              {chosen > 0
                ? `（已授权 ${chosen} / ${connections.length}）`
                : `（共 ${connections.length} 个）`}
            </span>
          </FoldTrigger>
          <CollapsibleContent
            render={<ul />}
            className="divide-y overflow-hidden rounded-xl border"
          >
            <LongList rows={connections}>
              {(connection) => (
                <ConnectionRow key={connection.id} form={form} connection={connection} />
              )}
            </LongList>
          </CollapsibleContent>
        </Collapsible>
      </LoadedContent>
      {worksByItself && chosen > 0 && (
        <p className="text-warning">{MCP_UNATTENDED_SCHEDULE_WARNING}</p>
      )}
    </section>
  );
}

function probeSummary(
  probe: McpProbeState | undefined,
  allowlists: McpToolAllowlists | null,
  id: string,
) {
  if (probe?.status === "error") return probe.message;
  if (probe?.status !== "ok") return null;
  const reached = `已连通（${probe.toolCount} 个能力）`;
  const allowed = allowlists?.[id];
  if (!allowed) return reached;
  const selected = probe.tools.filter(({ name }) => allowed.includes(name)).length;
  return `${reached} · 已选 ${selected} / ${probe.tools.length}`;
}

interface ConnectionRowProps {
  form: AgentFormState;
  connection: McpConnection;
}

function ConnectionRow({ form, connection }: ConnectionRowProps) {
  const { id, label, hasBearer } = connection;
  const { values, change, readOnly, busy } = form;
  const { probes, probe, toggle, allowUnattended } = form.connections;
  const [isOpen, setOpen] = useState(false);
  const isChosen = values.mcpConnectionIds.includes(id);
  const isProbing = probes[id]?.status === "loading";
  const summary = probeSummary(probes[id], values.mcpToolAllowlists, id);

  function showTools(open: boolean) {
    setOpen(open);
    if (open && !probes[id]) void probe(id);
  }

  return (
    <li className="relative py-1.5">
      <div className="flex min-h-9 items-center gap-2 pr-3 pl-4">
        <Plug aria-hidden className="shrink-0 text-muted-foreground" />
        <div className="min-w-0 flex-1">
          <span className="flex items-center gap-2">
            <b className="truncate" title={label}>
              {label}
            </b>
            <Badge>{hasBearer ? (isChosen ? "已授权" : "未授权") : "未配置"}</Badge>
          </span>
          {summary && (
            <SpokenStatus className="wrap-anywhere text-muted-foreground text-xs/5">
              {summary}
            </SpokenStatus>
          )}
        </div>
        <Button
          variant="outline"
          size="xs"
          disabled={!hasBearer || isProbing}
          onClick={() => probe(id)}
        >
          {isProbing && <Spinner />}
          {isProbing ? "检测中" : "检测"}
        </Button>
        <Switch
          aria-label={`授权 ${label}`}
          checked={isChosen}
          disabled={readOnly}
          onCheckedChange={(chosen) => toggle(id, chosen)}
        />
      </div>
      {isChosen && (
        <Collapsible open={isOpen} onOpenChange={showTools}>
          {isOpen && (
            <span aria-hidden className="absolute top-10 bottom-3 left-5.75 w-px bg-border" />
          )}
          <div className="flex h-7 items-center gap-2 pr-3 pl-10 text-muted-foreground text-xs">
            <FoldTrigger className="mr-auto h-full">工具名单</FoldTrigger>
            <span aria-hidden>{MCP_UNATTENDED_LABEL}</span>
            <Switch
              size="sm"
              aria-label={`${label} ${MCP_UNATTENDED_LABEL}`}
              // Which agents may do so is kept by the web application.
              checked={false}
              disabled={readOnly || busy}
              onCheckedChange={allowUnattended}
            />
          </div>
          <CollapsibleContent className="pt-1 pr-3 pl-10">
            <AgentMcpToolAllowlist
              connectionId={id}
              probe={probes[id]}
              allowlists={values.mcpToolAllowlists}
              disabled={readOnly}
              onChange={(mcpToolAllowlists) => change({ mcpToolAllowlists })}
            />
          </CollapsibleContent>
        </Collapsible>
      )}
    </li>
  );
}
