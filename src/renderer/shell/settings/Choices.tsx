import { Segment, Segmented } from "@/renderer/kit/Segmented";
import { Tooltip } from "@/renderer/kit/Tooltip";

interface ChoicesProps<Value extends string> {
  name: string;
  value: Value;
  /** A description says what a choice means where its label does not tell. */
  choices: { value: Value; label: string; description?: string }[];
  onChoose(value: Value): void;
}

/** A few choices side by side. Pressing the chosen one counts as choosing it again. */
export function Choices<Value extends string>(props: ChoicesProps<Value>) {
  const { name, value: chosen, choices, onChoose } = props;
  return (
    <Segmented aria-label={name} value={chosen} onValueChange={onChoose}>
      {choices.map(({ value, label, description }) => (
        <Tooltip key={value} text={description ?? label}>
          <Segment
            value={value}
            aria-description={description}
            onClick={() => value === chosen && onChoose(value)}
          >
            {label}
          </Segment>
        </Tooltip>
      ))}
    </Segmented>
  );
}
