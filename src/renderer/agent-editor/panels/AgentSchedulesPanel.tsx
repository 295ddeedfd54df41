import { dequal } from "dequal";
import { useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import type { AgentSchedule } from "@/renderer/client/agents/agentSchedules";
import { keepRows } from "@/renderer/client/keptRows";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useRenewed } from "@/renderer/client/loading";
import { AgentEditEmpty, AgentEditSectionHeading, AgentEditSections } from "../AgentEditSection";
import type { AgentPanelProps } from "./agentPanel";
import { ScheduleCreation } from "./schedules/ScheduleCreation";
import { ScheduleEditor } from "./schedules/ScheduleEditor";
import { ScheduleRow } from "./schedules/ScheduleRow";
import { type LoadedSchedules, useScheduleOrders } from "./schedules/useScheduleOrders";

export interface AgentSchedulesPanelProps extends AgentPanelProps {
  /** The whole editor knows them, and so hears of what is changed here. */
  schedules: LoadedSchedules;
}

/** When an agent works by itself. */
export function AgentSchedulesPanel({ agentId, readOnly, schedules }: AgentSchedulesPanelProps) {
  useRenewed(schedules);
  const orders = useScheduleOrders(agentId, schedules);
  const [edited, setEdited] = useState<string[]>([]);
  const [shown, setShown] = useState<AgentSchedule[]>([]);
  // What is typed stays when somebody else deletes its schedule.
  const rows = keepRows(schedules.value ?? [], shown, (id) => edited.includes(id));
  if (!dequal(rows, shown)) setShown(rows);

  function endEditing(schedule: AgentSchedule) {
    setEdited((ids) => ids.filter((id) => id !== schedule.id));
    void schedules.reload();
  }

  return (
    <AgentEditSections>
      <ScheduleCreation
        {...{ agentId, readOnly }}
        known={schedules.value}
        onCreated={schedules.reload}
      />
      <section className="grid grid-cols-1 gap-3">
        <AgentEditSectionHeading title="现有计划" />
        <ActionError error={orders.error} />
        <LoadedContent
          of={schedules}
          empty={rows.length === 0 && <AgentEditEmpty>暂无定时任务</AgentEditEmpty>}
        >
          <ul className="divide-y rounded-xl border">
            {rows.map((schedule) => (
              <li key={schedule.id} className="px-4 py-3" data-next-focus="[name=edit]">
                {edited.includes(schedule.id) ? (
                  <ScheduleEditor {...{ agentId, schedule }} onDone={() => endEditing(schedule)} />
                ) : (
                  <ScheduleRow
                    {...{ schedule, orders, readOnly }}
                    onEdit={() => setEdited([...edited, schedule.id])}
                  />
                )}
              </li>
            ))}
          </ul>
        </LoadedContent>
      </section>
    </AgentEditSections>
  );
}
