import {
  type AgentSchedule,
  deleteAgentSchedule,
  updateAgentSchedule,
} from "@/renderer/client/agents/agentSchedules";
import type { useLoaded } from "@/renderer/client/loading";
import { ask, confirm } from "@/renderer/kit/questions";
import { usePanelOrders } from "../panelCalls";

export type LoadedSchedules = ReturnType<typeof useLoaded<AgentSchedule[]>>;

/** What the user does with the schedules that an agent has. */
export function useScheduleOrders(agentId: string, schedules: LoadedSchedules) {
  const { order, ...state } = usePanelOrders(schedules.reload);

  function toggle({ id: scheduleId, isEnabled }: AgentSchedule) {
    const change = { isEnabled: !isEnabled };
    const apply = (rows: AgentSchedule[]) =>
      rows.map((row) => (row.id === scheduleId ? { ...row, ...change } : row));
    void order(
      scheduleId,
      "更新失败",
      () => schedules.change(apply, () => updateAgentSchedule(agentId, scheduleId, change)),
      schedules.reload,
    );
  }

  async function chooseSession({ id: scheduleId, chatSessionId }: AgentSchedule) {
    const question = "粘贴要覆盖的会话 ID；留空并确定则恢复为使用数字员工默认专属会话";
    const answer = await ask(question, chatSessionId ?? "");
    if (answer === null) return;
    const change = { chatSessionId: answer.trim() || null };
    void order(
      scheduleId,
      "更新失败",
      () => updateAgentSchedule(agentId, scheduleId, change),
      schedules.reload,
    );
  }

  async function remove({ id: scheduleId }: AgentSchedule) {
    if (!(await confirm("确定删除此定时任务？", { destructive: true }))) return;
    void order(
      scheduleId,
      "删除失败",
      () => deleteAgentSchedule(agentId, scheduleId),
      () => schedules.put((rows) => rows.filter(({ id }) => id !== scheduleId)),
    );
  }

  return { ...state, toggle, chooseSession, remove };
}

export type ScheduleOrders = ReturnType<typeof useScheduleOrders>;
