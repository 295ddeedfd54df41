import { web } from "../requests";
import { servicePath } from "../servicePaths";
import { isTrue, listReader, replyRecord, strOrNull, textOf } from "../serviceRecords";

const readSchedules = listReader({
  id: textOf,
  /** Five fields, read in the organisation's time zone. */
  cronExpression: textOf,
  taskPrompt: strOrNull,
  isEnabled: isTrue,
  /** Null for the agent's own chat. */
  chatSessionId: strOrNull,
  nextRunAt: strOrNull,
  lastRunAt: strOrNull,
  lastRunStatus: strOrNull,
});

/** When an agent works by itself. */
export type AgentSchedule = ReturnType<typeof readSchedules>[number];

type ScheduleChange = Partial<
  Pick<AgentSchedule, "cronExpression" | "taskPrompt" | "isEnabled" | "chatSessionId">
>;

const schedulesPath = (agentId: string) => servicePath`/api/agents/${agentId}/schedules`;
const schedulePath = (agentId: string, scheduleId: string) =>
  servicePath`/api/agents/${agentId}/schedules/${scheduleId}`;

export async function listAgentSchedules(agentId: string) {
  const reply = await web.get(schedulesPath(agentId));
  return readSchedules(replyRecord(reply).schedules);
}

export function createAgentSchedule(agentId: string, schedule: ScheduleChange) {
  return web.post(schedulesPath(agentId), schedule);
}

/** Changes what is named. */
export function updateAgentSchedule(agentId: string, scheduleId: string, change: ScheduleChange) {
  return web.put(schedulePath(agentId, scheduleId), change);
}

export function deleteAgentSchedule(agentId: string, scheduleId: string) {
  return web.delete(schedulePath(agentId, scheduleId));
}
