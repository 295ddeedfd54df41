import { useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import { listAgentSchedules } from "@/renderer/client/agentSchedules";
import { zavikConfig } from "@/renderer/client/config";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useLoaded } from "@/renderer/client/loading";
import { callService } from "@/renderer/client/session/calls";
import { AgentEditEmpty, AgentEditSectionHeading, AgentEditSections } from "../AgentEditSection";
import type { AgentPanelProps } from "./agentPanel";
import { ScheduleCreation } from "./schedules/ScheduleCreation";
import { ScheduleEditor } from "./schedules/ScheduleEditor";
import { ScheduleRow } from "./schedules/ScheduleRow";
import { useScheduleOrders } from "./schedules/useScheduleOrders";

/** When an agent works by itself. */
export function AgentSchedulesPanel({ agentId, readOnly }: AgentPanelProps) {
  const schedules = useLoaded(agentId, () =>
    callService((by) => listAgentSchedules(zavikConfig.webBaseUrl, agentId, by)),
  );
  const orders = useScheduleOrders(agentId, schedules);
  /** Only one is edited at a time. */
  const [editedId, setEditedId] = useState<string | null>(null);

  function endEditing() {
    setEditedId(null);
    void schedules.reload();
  }

  return (
    <AgentEditSections>
      <ScheduleCreation agentId={agentId} readOnly={readOnly} onCreated={schedules.reload} />
      <section className="grid grid-cols-1 gap-3">
        <AgentEditSectionHeading title="现有计划" />
        <ActionError error={orders.error} />
        <LoadedContent
          of={schedules}
          empty={schedules.value?.length === 0 && <AgentEditEmpty>暂无定时任务</AgentEditEmpty>}
        >
          <ul className="divide-y rounded-xl border">
            {schedules.value?.map((schedule) => (
              <li key={schedule.id} className="px-4 py-3">
                {schedule.id === editedId ? (
                  <ScheduleEditor agentId={agentId} schedule={schedule} onDone={endEditing} />
                ) : (
                  <ScheduleRow
                    {...{ schedule, orders, readOnly }}
                    onEdit={() => setEditedId(schedule.id)}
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
