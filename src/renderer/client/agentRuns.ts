import type { ServiceCredentials } from "./http";
import { fetchApiJson, sendJson } from "./requests";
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

export async function listRuntimeAgentRuns(
  apiBaseUrl: string,
  agentId: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/agents/${agentId}/runs`;
  return readRuns(replyRecord(await fetchApiJson(apiBaseUrl, path, credentials)).runs);
}

export async function getRuntimeAgentRunDetail(
  apiBaseUrl: string,
  { agentId, runId }: { agentId: string; runId: string },
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/agents/${agentId}/runs/${runId}`;
  return readFields(replyRecord(await fetchApiJson(apiBaseUrl, path, credentials)), detailFields);
}

/** Has an agent work once. */
export function runAgent(
  webBaseUrl: string,
  agentId: string,
  input: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/api/agents/${agentId}/run`;
  return sendJson("POST", webBaseUrl, path, credentials, { input });
}
