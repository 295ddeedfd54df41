import { useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import type { AgentSchedule } from "@/renderer/client/agentSchedules";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useRenewed } from "@/renderer/client/loading";
import { AgentEditEmpty, AgentEditSectionHeading, AgentEditSections } from "../AgentEditSection";
import type { AgentPanelProps } from "./agentPanel";
import { ScheduleCreation } from "./schedules/ScheduleCreation";
import { ScheduleEditor } from "./schedules/ScheduleEditor";
import { ScheduleRow } from "./schedules/ScheduleRow";
import {
  type LoadedSchedules,
  type ScheduleOrders,
  useScheduleOrders,
} from "./schedules/useScheduleOrders";

export interface AgentSchedulesPanelProps extends AgentPanelProps {
  /** The whole editor knows them, and so hears of what is changed here. */
  schedules: LoadedSchedules;
}

/** When an agent works by itself. */
export function AgentSchedulesPanel({ agentId, readOnly, schedules }: AgentSchedulesPanelProps) {
  useRenewed(schedules);
  const orders = useScheduleOrders(agentId, schedules);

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
          empty={schedules.value?.length === 0 && <AgentEditEmpty>暂无定时任务</AgentEditEmpty>}
        >
          <ul className="divide-y rounded-xl border">
            {schedules.value?.map((schedule) => (
              <ScheduleItem
                key={schedule.id}
                {...{ agentId, readOnly, schedule, orders }}
                onEdited={schedules.reload}
              />
            ))}
          </ul>
        </LoadedContent>
      </section>
    </AgentEditSections>
  );
}

interface ScheduleItemProps extends AgentPanelProps {
  schedule: AgentSchedule;
  orders: ScheduleOrders;
  onEdited(): unknown;
}

/** Is edited by itself: neither another one nor its late answer takes away what is typed. */
function ScheduleItem({ agentId, readOnly, schedule, orders, onEdited }: ScheduleItemProps) {
  const [isEdited, setEdited] = useState(false);

  function endEditing() {
    setEdited(false);
    void onEdited();
  }

  return (
    <li className="px-4 py-3" data-next-focus="[name=edit]">
      {isEdited ? (
        <ScheduleEditor agentId={agentId} schedule={schedule} onDone={endEditing} />
      ) : (
        <ScheduleRow {...{ schedule, orders, readOnly }} onEdit={() => setEdited(true)} />
      )}
    </li>
  );
}
