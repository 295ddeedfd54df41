import { Trash2 } from "lucide-react";
import { useEffect, useRef } from "react";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { LineField } from "./LineField";

interface Column<Name> {
  name: Name;
  placeholder: string;
  /** A row without it is not saved. */
  required?: boolean;
  className: string;
}

interface FieldRowsProps<Row extends Record<keyof Row, string>> {
  rows: Row[];
  columns: Column<keyof Row & string>[];
  /** Followed by the row's number. */
  removeLabel: string;
  disabled: boolean;
  onChange(rows: Row[]): void;
}

/** A list in which each row is written in a few fields. */
export function FieldRows<Row extends Record<keyof Row, string>>(props: FieldRowsProps<Row>) {
  const { rows, onChange, ...row } = props;
  return (
    <ul className="divide-y overflow-hidden rounded-lg border border-input shadow-control">
      {rows.map((value, index) => (
        <FieldRow
          // biome-ignore lint/suspicious/noArrayIndexKey: a row has nothing else to be known by
          key={index}
          {...row}
          value={value}
          position={index + 1}
          onChange={(changed) => onChange(rows.with(index, changed))}
          onRemove={() => onChange(rows.toSpliced(index, 1))}
        />
      ))}
    </ul>
  );
}

interface FieldRowProps<Row extends Record<keyof Row, string>>
  extends Omit<FieldRowsProps<Row>, "rows" | "onChange"> {
  value: Row;
  position: number;
  onChange(value: Row): void;
  onRemove(): void;
}

function FieldRow<Row extends Record<keyof Row, string>>(props: FieldRowProps<Row>) {
  const { value, position, columns, removeLabel, disabled, onChange, onRemove } = props;
  const isNew = useRef(columns.every(({ name }) => value[name] === ""));
  const first = useRef<HTMLInputElement>(null);
  const isBegun = columns.some(({ name }) => value[name].trim());

  useEffect(() => {
    if (isNew.current) first.current?.focus();
  }, []);

  return (
    <li className={cn("group flex", disabled && "bg-surface-secondary")}>
      {columns.map(({ name, placeholder, required, className }, index) => (
        <LineField
          key={name}
          ref={index === 0 ? first : undefined}
          value={value[name]}
          placeholder={placeholder}
          aria-label={`${placeholder} ${position}`}
          disabled={disabled}
          aria-invalid={required && isBegun && !value[name].trim()}
          className={cn(
            "rounded-none border-0 shadow-none not-focus:aria-invalid:outline-0 aria-invalid:border-border",
            // Whoever is still writing there is left alone.
            "group-not-focus-within:aria-invalid:bg-destructive/6",
            index > 0 && "border-l border-l-border",
            className,
          )}
          onValueChange={(typed) => onChange({ ...value, [name]: typed })}
        />
      ))}
      <IconButton
        size="icon-xs"
        label={`${removeLabel} ${position}`}
        disabled={disabled}
        className="m-1.5 hover:text-destructive"
        onClick={onRemove}
      >
        <Trash2 aria-hidden />
      </IconButton>
    </li>
  );
}
