import { useState } from "react";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { Input } from "@/renderer/kit/Input";
import { Segment, Segmented } from "@/renderer/kit/Segmented";
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "@/renderer/kit/Select";
import {
  buildCronFromPreset,
  CRON_WEEKDAY_LABELS,
  type CronPreset,
  DEFAULT_CRON_PRESET,
  parseCronPreset,
  toggleDayOfWeek,
} from "./cronPresets";

const FREQUENCIES = [
  { value: "minutely", label: "每分钟" },
  { value: "hourly", label: "每小时" },
  { value: "daily", label: "每天" },
  { value: "weekly", label: "每周" },
  { value: "monthly", label: "每月" },
] as const;

const numbers = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => from + index);

const HOURS = numbers(0, 23);
const MINUTES = numbers(0, 59);
/** Every month has these. */
const MONTH_DAYS = numbers(1, 28);

interface CronScheduleBuilderProps {
  /** A cron expression. */
  value: string;
  disabled: boolean;
  onChange(value: string): void;
}

/** Chooses the times of a schedule; whoever knows how may write the expression by hand. */
export function CronScheduleBuilder({ value, disabled, onChange }: CronScheduleBuilderProps) {
  const known = parseCronPreset(value);
  const preset = known ?? DEFAULT_CRON_PRESET;
  const isCustom = !known && value.trim() !== "";
  const [isOpen, setOpen] = useState(isCustom);
  const [wasCustom, setWasCustom] = useState(isCustom);
  if (isCustom !== wasCustom) {
    setWasCustom(isCustom);
    if (isCustom) setOpen(true);
  }

  const change = (fields: Partial<CronPreset>) =>
    onChange(buildCronFromPreset({ ...preset, ...fields }));

  return (
    <div className="grid grid-cols-1 gap-2">
      <div className="flex flex-wrap items-center gap-2">
        <Segmented
          aria-label="执行频率"
          value={known?.frequency ?? null}
          disabled={disabled}
          onValueChange={(frequency) => frequency && change({ frequency })}
        >
          {FREQUENCIES.map(({ value: frequency, label }) => (
            <Segment key={frequency} value={frequency}>
              {label}
            </Segment>
          ))}
        </Segmented>
        <Button variant="ghost" size="xs" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          {isOpen ? "收起表达式" : "高级"}
        </Button>
      </div>
      {isCustom ? (
        <p className="text-muted-foreground">当前是自定义表达式，点上方频率可重新生成。</p>
      ) : (
        <PresetFields preset={preset} disabled={disabled} onChange={change} />
      )}
      {isOpen && (
        <Input
          aria-label="Cron 表达式"
          placeholder="0 9 * * *"
          value={value}
          disabled={disabled}
          spellCheck={false}
          className="max-w-60 font-mono"
          onValueChange={onChange}
        />
      )}
    </div>
  );
}

interface PresetFieldsProps {
  preset: CronPreset;
  disabled: boolean;
  onChange(fields: Partial<CronPreset>): void;
}

/** What is left to say once the frequency is known. */
function PresetFields({ preset, disabled, onChange }: PresetFieldsProps) {
  const { frequency, minute, hour, dayOfMonth, daysOfWeek } = preset;
  if (frequency === "minutely") return <p className="text-warning">每分钟执行，消耗较高。</p>;
  const minutes = {
    value: minute,
    options: MINUTES,
    disabled,
    onChange: (chosen: number) => onChange({ minute: chosen }),
  };
  if (frequency === "hourly") {
    return (
      <div className="flex items-center gap-2">
        第<CompactSelect label="每小时的第几分钟" {...minutes} />分
      </div>
    );
  }
  return (
    <div className="flex flex-wrap items-center gap-2">
      {frequency === "weekly" && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this
        <div role="group" aria-label="星期" className="flex gap-1">
          {CRON_WEEKDAY_LABELS.map((label, day) => {
            const isChosen = daysOfWeek.includes(day);
            return (
              <Button
                key={label}
                variant={isChosen ? "default" : "outline"}
                size="icon-sm"
                aria-pressed={isChosen}
                disabled={disabled}
                className={cn("text-xs/none", isChosen && "border-primary")}
                onClick={() => onChange({ daysOfWeek: toggleDayOfWeek(daysOfWeek, day) })}
              >
                {label}
              </Button>
            );
          })}
        </div>
      )}
      {frequency === "monthly" && (
        <>
          <CompactSelect
            label="每月第几天"
            value={Math.min(dayOfMonth, MONTH_DAYS.length)}
            options={MONTH_DAYS}
            disabled={disabled}
            onChange={(chosen) => onChange({ dayOfMonth: chosen })}
          />
          日
        </>
      )}
      <span className="flex items-center gap-1">
        <CompactSelect
          label="小时"
          value={hour}
          options={HOURS}
          disabled={disabled}
          onChange={(chosen) => onChange({ hour: chosen })}
        />
        :
        <CompactSelect label="分钟" {...minutes} />
      </span>
    </div>
  );
}

interface CompactSelectProps {
  label: string;
  value: number;
  options: number[];
  disabled: boolean;
  onChange(value: number): void;
}

function CompactSelect({ label, value, options, disabled, onChange }: CompactSelectProps) {
  // Times have two digits, days don't.
  const written = (option: number) => String(option).padStart(options[0] === 0 ? 2 : 1, "0");
  return (
    <Select
      value={value}
      disabled={disabled}
      onValueChange={(chosen) => chosen !== null && onChange(chosen)}
    >
      <SelectTrigger size="sm" aria-label={label} className="tabular-nums">
        <SelectValue>{written(value)}</SelectValue>
      </SelectTrigger>
      <SelectContent className="min-w-20">
        {options.map((option) => (
          <SelectItem key={option} value={option}>
            {written(option)}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
