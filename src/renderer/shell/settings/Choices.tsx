import { cn } from "@/renderer/kit/classes";
import { Segment, Segmented } from "@/renderer/kit/Segmented";
import { Tooltip } from "@/renderer/kit/Tooltip";

/** The forms of the theme and language switchers. */
export interface SwitcherProps {
  variant?: "default" | "rail";
  /** For the rail: there is room for the label. */
  expanded?: boolean;
  compact?: boolean;
}

interface ChoicesProps<Value extends string> {
  name: string;
  value: Value;
  /** A description says what a choice means where its label does not tell. */
  choices: { value: Value; label: string; description?: string }[];
  onChoose(value: Value): void;
  compact?: boolean;
  /** Smaller second lines. */
  notes?: Partial<Record<Value, string>>;
}

/** A few choices side by side. Pressing the chosen one counts as choosing it again. */
export function Choices<Value extends string>(props: ChoicesProps<Value>) {
  const { name, value: chosen, choices, onChoose, compact = false, notes } = props;
  return (
    <Segmented
      aria-label={name}
      value={chosen}
      onValueChange={onChoose}
      className={cn(!compact && "gap-1 p-1")}
    >
      {choices.map(({ value, label, description }) => (
        <Tooltip key={value} text={description}>
          <Segment
            value={value}
            // A bubble would cover the row above only to repeat the label.
            title={description ? undefined : label}
            aria-description={description}
            onClick={() => value === chosen && onChoose(value)}
            className={cn(!compact && "h-auto min-h-7 flex-col justify-center py-1")}
          >
            {label}
            {notes?.[value] && <small className="text-2xs">{notes[value]}</small>}
          </Segment>
        </Tooltip>
      ))}
    </Segmented>
  );
}
