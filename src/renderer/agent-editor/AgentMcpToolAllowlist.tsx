import { useState } from "react";
import type { McpProbeState } from "@/renderer/client/mcpAccess/connectionTools";
import { Button } from "@/renderer/kit/Button";
import { Checkbox } from "@/renderer/kit/Checkbox";
import { SearchInput } from "@/renderer/kit/Input";
import { Label } from "@/renderer/kit/Label";
import { AgentEditHint } from "./AgentEditSection";
import {
  filterToolsByNameSearch,
  isNewAllowlistTool,
  type McpToolAllowlists,
  setAllowlist,
  toggleAllowlistTool,
} from "./toolAllowlists";

interface AgentMcpToolAllowlistProps {
  connectionId: string;
  probe: McpProbeState | undefined;
  allowlists: McpToolAllowlists | null;
  disabled: boolean;
  onChange(allowlists: McpToolAllowlists): void;
}

/** Chooses among the tools of a connection. */
export function AgentMcpToolAllowlist(props: AgentMcpToolAllowlistProps) {
  const { connectionId, probe, allowlists, disabled, onChange } = props;
  const [query, setQuery] = useState("");
  if (!probe) return <AgentEditHint>展开后将自动检测可用工具</AgentEditHint>;
  if (probe.status === "loading") return <AgentEditHint>检测中…</AgentEditHint>;
  if (probe.status === "error") return <AgentEditHint>{probe.message}</AgentEditHint>;

  const names = probe.tools.map(({ name }) => name);
  const shown = filterToolsByNameSearch(probe.tools, query);
  return (
    <div className="grid grid-cols-1 gap-1">
      {!allowlists?.[connectionId] && <AgentEditHint>保存后远端新增不再自动开放</AgentEditHint>}
      <div className="flex items-center gap-1">
        <SearchInput
          value={query}
          placeholder="按名称搜索"
          aria-label="按名称搜索"
          className="flex-1 [&_input]:h-7 [&_input]:text-xs"
          onValueChange={setQuery}
        />
        <Button
          variant="ghost"
          size="xs"
          disabled={disabled}
          onClick={() => onChange(setAllowlist(allowlists, connectionId, names))}
        >
          全选
        </Button>
        <Button
          variant="ghost"
          size="xs"
          disabled={disabled}
          onClick={() => onChange(setAllowlist(allowlists, connectionId, []))}
        >
          全不选
        </Button>
      </div>
      {shown.length === 0 && <AgentEditHint>无匹配工具</AgentEditHint>}
      <ul>
        {shown.map(({ name, description }) => (
          <li key={name}>
            <Label className="min-h-7 font-normal text-xs" title={description}>
              <Checkbox
                checked={allowlists?.[connectionId]?.includes(name) ?? true}
                disabled={disabled}
                onCheckedChange={(ticked) =>
                  onChange(toggleAllowlistTool(allowlists, connectionId, name, ticked, names))
                }
              />
              <span className="wrap-anywhere flex min-w-44 max-w-[calc(100%-1.5rem)] shrink-0 items-center gap-2 font-mono">
                {name}
                {isNewAllowlistTool(allowlists, connectionId, name) && (
                  <span className="shrink-0 rounded-sm bg-bead-unread/14 px-1 font-sans font-semibold text-3xs/4 text-link">
                    新增
                  </span>
                )}
              </span>
              {description && (
                <span className="min-w-0 truncate text-muted-foreground">{description}</span>
              )}
            </Label>
          </li>
        ))}
      </ul>
    </div>
  );
}
