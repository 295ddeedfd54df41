import type { ServiceCredentials } from "./http";
import { fetchWebAuthJson, sendJson } from "./requests";
import { servicePath } from "./servicePaths";
import { isTrue, listReader, replyRecord, strOrNull, textOf } from "./serviceRecords";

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

export async function listAgentSchedules(
  webBaseUrl: string,
  agentId: string,
  credentials: ServiceCredentials,
) {
  const reply = await fetchWebAuthJson(webBaseUrl, schedulesPath(agentId), credentials);
  return readSchedules(replyRecord(reply).schedules);
}

export function createAgentSchedule(
  webBaseUrl: string,
  agentId: string,
  schedule: ScheduleChange,
  credentials: ServiceCredentials,
) {
  return sendJson("POST", webBaseUrl, schedulesPath(agentId), credentials, schedule);
}

/** Changes what is named. */
export function updateAgentSchedule(
  webBaseUrl: string,
  { agentId, scheduleId }: { agentId: string; scheduleId: string },
  change: ScheduleChange,
  credentials: ServiceCredentials,
) {
  const path = schedulePath(agentId, scheduleId);
  return sendJson("PUT", webBaseUrl, path, credentials, change);
}

export function deleteAgentSchedule(
  webBaseUrl: string,
  { agentId, scheduleId }: { agentId: string; scheduleId: string },
  credentials: ServiceCredentials,
) {
  return sendJson("DELETE", webBaseUrl, schedulePath(agentId, scheduleId), credentials);
}
