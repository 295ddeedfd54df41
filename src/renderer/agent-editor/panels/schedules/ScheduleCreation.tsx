import { Plus } from "lucide-react";
import { useId } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import {
  type AgentSchedule,
  createAgentSchedule,
  listAgentSchedules,
} from "@/renderer/client/agents/agentSchedules";
import { useDraft } from "@/renderer/client/draft";
import { WebLink } from "@/renderer/client/links/WebLink";
import { makeOnce } from "@/renderer/client/orders";
import { Button } from "@/renderer/kit/Button";
import { Field } from "@/renderer/kit/Field";
import { Input } from "@/renderer/kit/Input";
import { Label } from "@/renderer/kit/Label";
import { Switch } from "@/renderer/kit/Switch";
import { Textarea } from "@/renderer/kit/Textarea";
import { AgentEditSectionHeading } from "../../AgentEditSection";
import { ConceptHelpTooltip } from "../../ConceptHelpTooltip";
import type { AgentPanelProps } from "../agentPanel";
import { usePanelOrders } from "../panelCalls";
import { CronScheduleBuilder } from "./CronScheduleBuilder";
import { buildCronFromPreset, DEFAULT_CRON_PRESET } from "./cronPresets";

const NEW_SCHEDULE = {
  cronExpression: buildCronFromPreset(DEFAULT_CRON_PRESET),
  taskPrompt: "",
  chatSessionId: "",
  isEnabled: true,
};

/** The switch alone is no loss. */
const writtenPart = ({ isEnabled, ...written }: typeof NEW_SCHEDULE) => JSON.stringify(written);

interface ScheduleCreationProps extends AgentPanelProps {
  known: AgentSchedule[] | undefined;
  onCreated(): unknown;
}

export function ScheduleCreation(props: ScheduleCreationProps) {
  const { agentId, readOnly, known, onCreated } = props;
  const draft = useDraft(`new schedule of ${agentId}`, NEW_SCHEDULE, writtenPart);
  const { cronExpression, taskPrompt, chatSessionId, isEnabled } = draft.value;
  const { busy, error, order } = usePanelOrders();
  const disabled = readOnly || busy;
  const enabling = useId();

  function add() {
    const schedule = {
      cronExpression: cronExpression.trim(),
      taskPrompt: taskPrompt || undefined,
      isEnabled,
      chatSessionId: chatSessionId.trim() || null,
    };
    const make = () =>
      makeOnce({
        what: `schedule of ${agentId} ${JSON.stringify(schedule)}`,
        make: () => createAgentSchedule(agentId, schedule),
        list: () => listAgentSchedules(agentId),
        known,
        isIt: (row) =>
          row.cronExpression === schedule.cronExpression &&
          (row.taskPrompt ?? "").trim() === taskPrompt.trim() &&
          row.chatSessionId === schedule.chatSessionId,
      });
    void order("add", "添加失败", make, () => {
      draft.reset({ ...NEW_SCHEDULE, isEnabled });
      void onCreated();
    });
  }

  return (
    <section className="grid grid-cols-1 gap-4">
      <AgentEditSectionHeading
        title="添加定时任务"
        description="按组织时区执行。复杂周期点「高级」。"
        action={
          <ConceptHelpTooltip aria-label="定时任务说明">
            <p>
              常见周期直接选频率和时间。Cron 按组织时区解释，可在
              <WebLink href="/admin/organization" className="text-link hover:underline">
                组织设置
              </WebLink>
              修改。
            </p>
          </ConceptHelpTooltip>
        }
      />
      <CronScheduleBuilder
        value={cronExpression}
        disabled={disabled}
        onChange={(expression) => draft.change({ cronExpression: expression })}
      />
      <Field label="任务提示词（可选）">
        <Textarea
          rows={3}
          value={taskPrompt}
          placeholder="执行时的特定提示词"
          disabled={disabled}
          onChange={({ target }) => draft.change({ taskPrompt: target.value })}
        />
      </Field>
      <Field
        label="指定会话 ID（可选）"
        hint="默认写入该员工专属会话；只有要写到另一条会话时才填。"
      >
        <Input
          value={chatSessionId}
          placeholder="留空使用专属会话"
          disabled={disabled}
          spellCheck={false}
          className="font-mono"
          onValueChange={(id) => draft.change({ chatSessionId: id })}
        />
      </Field>
      <div className="flex items-center justify-between gap-4">
        <Label htmlFor={enabling}>启用此计划</Label>
        <Switch
          id={enabling}
          checked={isEnabled}
          disabled={disabled}
          onCheckedChange={(enabled) => draft.change({ isEnabled: enabled })}
        />
      </div>
      <ActionError error={error} />
      <Button
        size="sm"
        busy={busy}
        disabled={readOnly || !cronExpression.trim()}
        className="justify-self-start"
        onClick={add}
      >
        <Plus aria-hidden />
        添加计划
      </Button>
    </section>
  );
}
