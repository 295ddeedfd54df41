import { api, web } from "../requests";
import { failAs, RuntimeError } from "../runtimeErrors";
import { servicePath, withQuery } from "../servicePaths";
import {
  listReader,
  readFields,
  recordReader,
  replyRecord,
  strOrNull,
  textOf,
  trimmedText,
} from "../serviceRecords";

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
  agentId: string,
  page: { page?: number; pageSize?: number } = {},
) {
  const path = withQuery(servicePath`/v1/agents/${agentId}/runs`, page);
  return readRuns(replyRecord(await api.get(path)).runs);
}

export async function getRuntimeAgentRunDetail(agentId: string, runId: string) {
  const path = servicePath`/v1/agents/${agentId}/runs/${runId}`;
  return readFields(replyRecord(await api.get(path)), detailFields);
}

class RuntimeAgentRunError extends RuntimeError {
  override readonly name = "RuntimeAgentRunError";

  constructor(status: number, code = status === 404 ? "not_found" : undefined) {
    super("agent run", status, code);
  }
}

const RUN_STATES = ["queued", "running", "completed", "failed", "cancelled"];

const readRunState = recordReader({
  runId: trimmedText,
  agentId: trimmedText,
  idempotencyKey: trimmedText,
  /** One of `RUN_STATES`. */
  state: textOf,
});

/** How far a run is that was ordered through the runtime API. */
export type AgentRunState = NonNullable<ReturnType<typeof readRunState>>;

/** Anything but the state of a run counts as a failure of the gateway. */
export function parseRuntimeAgentRunResponse(reply: unknown): AgentRunState {
  const run = readRunState(reply);
  const isWhole = run && Object.values(run).every(Boolean) && RUN_STATES.includes(run.state);
  if (!isWhole) throw new RuntimeAgentRunError(502, "failed");
  return run;
}

/** Whether it is worth asking again how a run has ended. */
export const isRuntimeAgentRunRetryable = ({ state }: AgentRunState) =>
  state === "queued" || state === "running";

/** Has an agent work once, in a chat or on its own; a repeated call with one key does it once. */
export async function triggerRuntimeAgentRun(
  agentId: string,
  { input, chatSessionId = null }: { input: string; chatSessionId?: string | null },
  idempotencyKey: string,
) {
  const path = servicePath`/v1/agents/${agentId}/run`;
  const headers = { "Idempotency-Key": idempotencyKey };
  const order = api.post(path, { input, chatSessionId }, headers);
  return parseRuntimeAgentRunResponse(await failAs(RuntimeAgentRunError, order));
}

/** The same through the web application. */
export function runAgent(agentId: string, input: string) {
  const path = servicePath`/api/agents/${agentId}/run`;
  return web.post(path, { input });
}
