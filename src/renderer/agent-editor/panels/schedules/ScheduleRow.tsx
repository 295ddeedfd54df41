import { Pencil, Trash2 } from "lucide-react";
import { isAgentRunSuccessStatus } from "@/renderer/client/agents/agentRuns";
import type { AgentSchedule } from "@/renderer/client/agents/agentSchedules";
import { useLocale } from "@/renderer/i18n/locale";
import { Button } from "@/renderer/kit/Button";
import { formatTimelineCompactDateTimeLabel, type TimeValue } from "@/renderer/kit/dates";
import { IconButton } from "@/renderer/kit/IconButton";
import { Switch } from "@/renderer/kit/Switch";
import { AgentRunStatus } from "../runs/AgentRunStatus";
import { describeScheduleCron } from "./cronDescription";
import type { ScheduleOrders } from "./useScheduleOrders";

interface ScheduleRowProps {
  schedule: AgentSchedule;
  orders: ScheduleOrders;
  readOnly: boolean;
  onEdit(): void;
}

export function ScheduleRow({ schedule, orders, readOnly, onEdit }: ScheduleRowProps) {
  const { id, cronExpression, taskPrompt, isEnabled, chatSessionId } = schedule;
  const { nextRunAt, lastRunAt, lastRunStatus } = schedule;
  const { locale } = useLocale();
  // In the same zone as in the list of runs.
  const timeOf = (value: TimeValue) => formatTimelineCompactDateTimeLabel(value, locale);
  const disabled = readOnly || orders.isBusy(id);
  const description = describeScheduleCron(cronExpression) || cronExpression;

  return (
    <div className="flex items-start gap-2">
      <div className="grid min-w-0 flex-1 gap-1">
        <p className="flex flex-wrap items-baseline gap-x-2">
          <b>{description}</b>
          <code className="font-mono text-muted-foreground text-xs">{cronExpression}</code>
          <span className="text-muted-foreground text-xs">{isEnabled ? "已启用" : "已禁用"}</span>
        </p>
        <p className="wrap-anywhere whitespace-pre-wrap">{taskPrompt || "未设置任务提示词"}</p>
        <p className="flex flex-wrap items-center gap-x-3 text-muted-foreground text-xs/5">
          {isEnabled && nextRunAt && <span>下次执行: {timeOf(nextRunAt)}</span>}
          {lastRunAt && (
            <span>
              最后执行: {timeOf(lastRunAt)}{" "}
              {lastRunStatus && <LastRunStatus status={lastRunStatus} />}
            </span>
          )}
          <span>
            覆盖会话:{" "}
            {chatSessionId ? `${chatSessionId.slice(0, 10)}…` : "无（用数字员工默认会话）"}
            <Button
              variant="link"
              size="xs"
              disabled={disabled}
              className="h-5 px-1 sm:h-5"
              onClick={() => orders.chooseSession(schedule)}
            >
              编辑绑定
            </Button>
          </span>
        </p>
      </div>
      <Switch
        aria-label={isEnabled ? "禁用此计划" : "启用此计划"}
        checked={isEnabled}
        disabled={readOnly}
        // Keeps the focus, unlike a disabled one.
        readOnly={orders.isBusy(id)}
        className="mt-0.5 mr-1"
        onCheckedChange={() => orders.toggle(schedule)}
      />
      <IconButton name="edit" size="icon-xs" label="编辑" disabled={disabled} onClick={onEdit}>
        <Pencil aria-hidden />
      </IconButton>
      <IconButton
        size="icon-xs"
        label="删除此计划"
        disabled={disabled}
        className="hover:text-destructive"
        onClick={() => orders.remove(schedule)}
      >
        <Trash2 aria-hidden />
      </IconButton>
    </div>
  );
}

const GOING_ON = ["queued", "running"];

/** A run can end badly in more ways than the list of runs has names for. */
function LastRunStatus({ status }: { status: string }) {
  const isKnown = isAgentRunSuccessStatus(status) || GOING_ON.includes(status);
  return <AgentRunStatus status={isKnown ? status : "failed"} />;
}
