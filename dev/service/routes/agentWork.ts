/*
 * Keeps an agent's schedules and simulates its runs. A schedule stores its cron expression
 * together with the next time worked out from it, and the two change as a pair. A manual run is
 * stored as running and completed later by a delayed call, while a run with a read counter ends
 * after the list of runs has been fetched often enough. Both ways end in completeRun, which sets
 * status, output, error and completion time together.
 */
import { type Base, bodyOf, type Call, refusal, requireEditor } from "../call";
import { nextTimeOf } from "../cron";
import { later } from "../lifetime";
import { pageOf } from "../paging";
import type { AgentRun, Schedule } from "../store/agents";
import { newId, select, store, timeOfChange } from "../store/store";
import { agentOf } from "./agents";

const RUN_MS = 5000;

export function serveAgentWork(runtime: Base, web: Base): void {
  const schedules = "/api/agents/:id/schedules";

  web.get(schedules, (call) => {
    const { id } = agentOf(call);
    return call.json({ schedules: select(store.schedule, ({ agentId }) => agentId === id) });
  });

  web.post(schedules, async (call) => {
    const agent = agentOf(call);
    requireEditor(call);
    const { cronExpression, taskPrompt, isEnabled, chatSessionId } = await bodyOf<Schedule>(call);
    const schedule: Schedule = {
      id: newId("sch"),
      agentId: agent.id,
      ...timing(cronExpression),
      taskPrompt: taskPrompt || null,
      isEnabled: isEnabled ?? true,
      chatSessionId: chatSessionId ?? null,
      lastRunAt: null,
      lastRunStatus: null,
    };
    store.schedule.set(schedule.id, schedule);
    return call.json({ schedule });
  });

  web.put(`${schedules}/:scheduleId`, async (call) => {
    const schedule = scheduleOf(call);
    const { cronExpression, taskPrompt, isEnabled, chatSessionId } = await bodyOf<Schedule>(call);
    // Comes before the other fields because timing can refuse, and then nothing of the schedule
    // has been touched.
    if (cronExpression !== undefined) Object.assign(schedule, timing(cronExpression));
    // An absent prompt keeps the old one; null or an empty string clears it to null.
    if (taskPrompt !== undefined) schedule.taskPrompt = taskPrompt || null;
    if (chatSessionId !== undefined) schedule.chatSessionId = chatSessionId;
    schedule.isEnabled = isEnabled ?? schedule.isEnabled;
    return call.json({ schedule });
  });

  web.delete(`${schedules}/:scheduleId`, (call) => {
    store.schedule.delete(scheduleOf(call).id);
    return call.json({});
  });

  web.post("/api/agents/:id/run", async (call) => {
    const agent = agentOf(call);
    const { input = "" } = await bodyOf<{ input: string }>(call);
    const run: AgentRun = {
      id: newId("run"),
      agentId: agent.id,
      status: "running",
      trigger: "manual",
      startedAt: timeOfChange(),
      completedAt: null,
      output: null,
      error: null,
      chatSessionId: null,
      input,
    };
    store.agentRun.set(run.id, run);
    // The reply below goes out while the run is still running. The input "fail" leads to the
    // failed outcome, and other input comes back inside the output.
    later(RUN_MS, () => completeRun(run, input === "fail" ? null : `已完成：${input}`));
    return call.json({ runId: run.id });
  });

  runtime.get("/v1/agents/:id/runs", (call) => {
    const { id } = agentOf(call);
    const { page = "1", pageSize = "20" } = call.req.query();
    const runs = select(store.agentRun, ({ agentId }) => agentId === id);
    // Counts a read for all runs of the agent, not just those on the requested page, and before
    // the reply is built, so a run that ends with this read is already shown as ended.
    for (const run of runs) countRead(run);
    // With the number of runs as its limit, pageOf has room for them all, and the requested page
    // is cut out below: page 2 of size 20 starts at index 20.
    const { rows } = pageOf(runs, ({ startedAt }) => startedAt ?? "", runs.length);
    const first = (Number(page) - 1) * Number(pageSize);
    return call.json({
      runs: rows
        .slice(first, first + Number(pageSize))
        .map(({ input, readsUntilDone, ...run }) => run),
    });
  });

  runtime.get("/v1/agents/:id/runs/:runId", (call) => {
    const agent = agentOf(call);
    const run = store.agentRun.get(call.req.param("runId"));
    if (run?.agentId !== agent.id) throw refusal(404, "执行记录不存在");
    // The output wins over the error; while both are null, the messages hold just the user's
    // input.
    const result = run.output ?? run.error;
    const messages = [
      { role: "user", content: run.input },
      ...(result ? [{ role: "assistant", content: result }] : []),
    ];
    const isCursorWorker = agent.toolsConfig !== null;
    return call.json({
      run: { id: run.id, chatSessionId: run.chatSessionId },
      modelContext: {
        kind: isCursorWorker ? "cursor-cloud" : "chat",
        note: run.status === "running" ? "这次执行还没有结束。" : null,
        system: agent.systemPrompt,
        userInput: isCursorWorker ? run.input : null,
        messages,
      },
      timelineMessages: messages.map((message, index) => ({
        id: `${run.id}t${index}`,
        ...message,
      })),
    });
  });
}

/**
 * Refuses an expression for which nextTimeOf finds no time, so a stored schedule has both values.
 * An absent expression is refused in the same way.
 */
function timing(cronExpression: string | undefined) {
  const nextRunAt = nextTimeOf(cronExpression ?? "");
  if (!cronExpression || !nextRunAt) throw refusal(400, "Cron 表达式无效");
  return { cronExpression, nextRunAt };
}

/**
 * The schedule must belong to the agent in the address, so the id of another agent's schedule
 * gives a 404. The editor check sits here, which is why the routes for changing and deleting don't
 * repeat it.
 */
function scheduleOf(call: Call): Schedule {
  const schedule = store.schedule.get(call.req.param("scheduleId") ?? "");
  if (schedule?.agentId !== agentOf(call).id) throw refusal(404, "定时任务不存在");
  requireEditor(call);
  return schedule;
}

/**
 * Null is the sign of failure; an empty string still counts as success. The run is changed in
 * place, so the stored record changes with it.
 */
function completeRun(run: AgentRun, output: string | null): void {
  run.status = output === null ? "failed" : "success";
  run.output = output;
  run.error = output === null ? "模型服务没有返回结果" : null;
  run.completedAt = timeOfChange();
}

/** One run of the sample data ends after it has been looked at a few times. */
function countRead(run: AgentRun): void {
  // A run without a counter, or with one at zero, is left alone, so reads complete a run once.
  // From 2, the first read leaves 1 and the second ends it.
  if (!run.readsUntilDone) return;
  run.readsUntilDone -= 1;
  // Such a run already holds its output while it is running, and that value decides between
  // success and failure.
  if (run.readsUntilDone === 0) completeRun(run, run.output);
}
