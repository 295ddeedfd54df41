import { Field } from "./Field";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "./Select";

interface SelectFieldProps<Value extends string> {
  label: string;
  value: Value;
  /** Each value with its name, in their order. */
  options: readonly (readonly [value: Value, name: string])[];
  disabled?: boolean;
  className?: string;
  onChange(value: NoInfer<Value>): void;
}

/** A choice of one among a few names, with its label above. */
export function SelectField<Value extends string>(props: SelectFieldProps<Value>) {
  const { label, value, options, disabled, className, onChange } = props;
  const [, name = value] = options.find(([option]) => option === value) ?? [];
  return (
    <Field label={label} className={className}>
      <Select<Value>
        value={value}
        disabled={disabled}
        onValueChange={(chosen) => chosen !== null && onChange(chosen)}
      >
        <SelectTrigger className="w-full">
          <SelectValue>{name}</SelectValue>
        </SelectTrigger>
        <SelectContent>
          {options.map(([option, name]) => (
            <SelectItem key={option} value={option}>
              {name}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </Field>
  );
}
