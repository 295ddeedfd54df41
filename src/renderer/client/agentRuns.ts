import { api, web } from "./requests";
import { servicePath } from "./servicePaths";
import {
  listReader,
  readFields,
  recordReader,
  replyRecord,
  strOrNull,
  textOf,
} from "./serviceRecords";

const readRuns = listReader({
  id: textOf,
  status: textOf,
  /** What has made the agent work. */
  trigger: textOf,
  startedAt: strOrNull,
  completedAt: strOrNull,
  output: strOrNull,
  error: strOrNull,
  chatSessionId: strOrNull,
});

const message = { role: textOf, content: textOf };

const detailFields = {
  run: recordReader({ id: textOf, chatSessionId: strOrNull }),
  /** What the model was given. */
  modelContext: recordReader({
    kind: textOf,
    note: strOrNull,
    system: strOrNull,
    userInput: strOrNull,
    messages: listReader(message),
  }),
  /** What the run has left in its chat. */
  timelineMessages: listReader({ id: textOf, ...message }),
};

/** Something that an agent has done or is doing. */
export type AgentRun = ReturnType<typeof readRuns>[number];
export type AgentRunMessage = { role: string; content: string };

export const isAgentRunSuccessStatus = (status: string) =>
  ["success", "succeeded", "completed"].includes(status);

export const isAgentRunTerminalStatus = (status: string) =>
  isAgentRunSuccessStatus(status) || status === "failed";

export async function listRuntimeAgentRuns(agentId: string) {
  const path = servicePath`/v1/agents/${agentId}/runs`;
  return readRuns(replyRecord(await api.get(path)).runs);
}

export async function getRuntimeAgentRunDetail(agentId: string, runId: string) {
  const path = servicePath`/v1/agents/${agentId}/runs/${runId}`;
  return readFields(replyRecord(await api.get(path)), detailFields);
}

/** Has an agent work once. */
export function runAgent(agentId: string, input: string) {
  const path = servicePath`/api/agents/${agentId}/run`;
  return web.post(path, { input });
}
