import { useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import {
  type AgentSchedule,
  listAgentSchedules,
  updateAgentSchedule,
} from "@/renderer/client/agents/agentSchedules";
import { useDraft } from "@/renderer/client/draft";
import { readNow } from "@/renderer/client/patience";
import { Button } from "@/renderer/kit/Button";
import { Field } from "@/renderer/kit/Field";
import { Textarea } from "@/renderer/kit/Textarea";
import { usePanelOrders } from "../panelCalls";
import { CronScheduleBuilder } from "./CronScheduleBuilder";

const writtenPart = ({ cronExpression, taskPrompt }: AgentSchedule) => ({
  cronExpression,
  taskPrompt: taskPrompt ?? "",
});

interface ScheduleEditorProps {
  agentId: string;
  schedule: AgentSchedule;
  onDone(): void;
}

/** Stands in the place of the schedule's row while it is edited. */
export function ScheduleEditor({ agentId, schedule, onDone }: ScheduleEditorProps) {
  const { id: scheduleId } = schedule;
  const draft = useDraft(`schedule ${scheduleId}`, writtenPart(schedule));
  const { busy, error, order } = usePanelOrders();
  const [isMissing, setMissing] = useState(false);

  function save() {
    const isBlank = !draft.value.cronExpression.trim();
    setMissing(isBlank);
    if (isBlank) return;
    const send = () =>
      draft.save(async (mine) => {
        const schedules = await readNow(() => listAgentSchedules(agentId));
        const now = schedules.find(({ id }) => id === scheduleId) ?? schedule;
        const { cronExpression, taskPrompt } = mine(writtenPart(now));
        const change = { cronExpression: cronExpression.trim(), taskPrompt };
        await updateAgentSchedule(agentId, scheduleId, change);
        return change;
      });
    void order("save", "保存失败", send, onDone);
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <CronScheduleBuilder
        value={draft.value.cronExpression}
        disabled={busy}
        onChange={(expression) => draft.change({ cronExpression: expression })}
      />
      <Field label="任务提示词">
        <Textarea
          rows={4}
          value={draft.value.taskPrompt}
          placeholder="执行时的特定提示词；可留空"
          disabled={busy}
          onChange={({ target }) => draft.change({ taskPrompt: target.value })}
        />
      </Field>
      <ActionError error={isMissing ? new Error("请填写 Cron 表达式") : error} />
      <div className="flex gap-2">
        <Button size="sm" busy={busy} onClick={save}>
          保存修改
        </Button>
        <Button variant="outline" size="sm" disabled={busy} onClick={onDone}>
          取消
        </Button>
      </div>
    </div>
  );
}
