import { Star, Trash2 } from "lucide-react";
import { ActionError } from "@/renderer/client/ActionError";
import {
  type AgentEventBinding,
  bindAgentEvent,
  listAgentEvents,
  setPrimaryAgentEvent,
  unbindAgentEvent,
} from "@/renderer/client/agents/agentEvents";
import { searchEvents } from "@/renderer/client/events/eventSearch";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useLoaded, useRenewed } from "@/renderer/client/loading";
import { Label } from "@/renderer/kit/Label";
import { Waiting } from "@/renderer/kit/Status";
import { Switch } from "@/renderer/kit/Switch";
import {
  AdminResponsiveTable,
  AdminTableActionsCell,
  AdminTableActionsHead,
  AdminTableCell,
  AdminTableHead,
  AdminTableRow,
  AdminTableRowMeta,
} from "../AdminTable";
import { AgentEditEmpty, AgentEditSectionHeading } from "../AgentEditSection";
import type { AgentPanelProps } from "./agentPanel";
import { BindingSearch } from "./BindingSearch";
import { loadMemoryPanelResource, usePanelOrders } from "./panelCalls";

/** The events that an agent always remembers. */
export function AgentEventBindingsPanel({ agentId, readOnly }: AgentPanelProps) {
  const events = useRenewed(
    useLoaded(agentId, () => loadMemoryPanelResource(() => listAgentEvents(agentId))),
  );
  const orders = usePanelOrders(events.reload);
  const bindings = events.value ?? [];

  function change(eventId: string, call: () => Promise<AgentEventBinding[]>) {
    return orders.order(eventId, "保存失败", call, (now) => events.put(() => now));
  }

  return (
    <section className="grid grid-cols-1 gap-3">
      <AgentEditSectionHeading
        title="关联事件（任务记忆）"
        description="绑定后会作为该数字员工的任务记忆持续可用。"
        action={orders.busy && <Waiting>保存中…</Waiting>}
      />
      <ActionError error={orders.error} />
      <LoadedContent of={events} placeholder="加载关联事件…">
        <BindingSearch
          label="搜索并添加事件"
          placeholder="输入标题或关键词搜索事件"
          search={searchEvents}
          boundIds={bindings.map(({ eventId }) => eventId)}
          {...{ orders, readOnly }}
          onAdd={(hit) => change(hit.id, () => bindAgentEvent(agentId, hit))}
        />
        {bindings.length > 0 && (
          <AdminResponsiveTable>
            <thead>
              <tr>
                <AdminTableHead>事件</AdminTableHead>
                <AdminTableHead wideOnly className="w-24">
                  主事件
                </AdminTableHead>
                <AdminTableActionsHead wideWidth="6rem" />
              </tr>
            </thead>
            <tbody>
              {bindings.map((binding) => (
                <BindingRow
                  key={binding.eventId}
                  binding={binding}
                  busy={orders.isBusy(binding.eventId)}
                  disabled={readOnly || orders.busy}
                  onChoose={() =>
                    change(binding.eventId, () => setPrimaryAgentEvent(agentId, binding.eventId))
                  }
                  onRemove={() =>
                    change(binding.eventId, () => unbindAgentEvent(agentId, binding.eventId))
                  }
                />
              ))}
            </tbody>
          </AdminResponsiveTable>
        )}
        {bindings.length === 0 && events.error === undefined && (
          <AgentEditEmpty>尚未绑定事件</AgentEditEmpty>
        )}
      </LoadedContent>
    </section>
  );
}

interface BindingRowProps {
  binding: AgentEventBinding;
  busy: boolean;
  disabled: boolean;
  onChoose(): void;
  onRemove(): void;
}

function BindingRow({ binding, busy, disabled, onChoose, onRemove }: BindingRowProps) {
  const { eventId, title, slug, isPrimary } = binding;
  const name = title || eventId;
  const primary = (
    <span className="flex items-center gap-2">
      <Switch
        size="sm"
        aria-label={`${name} 主事件`}
        checked={isPrimary}
        // Another event takes the place; none can't.
        disabled={disabled || isPrimary}
        onCheckedChange={onChoose}
      />
      {isPrimary && <Star aria-hidden className="size-3.5 fill-current text-bead-warning" />}
    </span>
  );
  const choose = { label: "设为主事件", menuOnly: true, busy, disabled, onSelect: onChoose };
  const remove = {
    label: "移除",
    icon: Trash2,
    destructive: true,
    busy,
    disabled,
    onSelect: onRemove,
  };
  return (
    <AdminTableRow>
      <AdminTableCell>
        <b className="block truncate" title={name}>
          {name}
        </b>
        {slug && <p className="truncate text-muted-foreground text-xs/5">{slug}</p>}
        <AdminTableRowMeta>
          <Label className="font-normal">
            主事件
            {primary}
          </Label>
        </AdminTableRowMeta>
      </AdminTableCell>
      <AdminTableCell wideOnly>{primary}</AdminTableCell>
      <AdminTableActionsCell actions={isPrimary ? [remove] : [choose, remove]} />
    </AdminTableRow>
  );
}
