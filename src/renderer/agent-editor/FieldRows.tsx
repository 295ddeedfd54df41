import { Trash2 } from "lucide-react";
import { useEffect, useRef } from "react";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { LineField } from "./LineField";

interface Column<Name> {
  name: Name;
  placeholder: string;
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

  useEffect(() => {
    if (isNew.current) first.current?.focus();
  }, []);

  return (
    <li className={cn("flex", disabled && "bg-surface-secondary")}>
      {columns.map(({ name, placeholder, className }, index) => (
        <LineField
          key={name}
          ref={index === 0 ? first : undefined}
          value={value[name]}
          placeholder={placeholder}
          aria-label={`${placeholder} ${position}`}
          disabled={disabled}
          className={cn(
            "rounded-none border-0 shadow-none",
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
