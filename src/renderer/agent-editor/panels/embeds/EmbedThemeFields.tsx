import { useId } from "react";
import { Checkbox } from "@/renderer/kit/Checkbox";
import { Field } from "@/renderer/kit/Field";
import { Input } from "@/renderer/kit/Input";
import { Label } from "@/renderer/kit/Label";
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "@/renderer/kit/Select";
import { DEFAULT_EMBED_THEME, type EmbedTheme, sanitizeAccentColor } from "./embedTheme";

const APPEARANCES = { light: "浅色（适合多数官网）", dark: "深色（终端风）" };
const DENSITIES = { comfortable: "舒适", compact: "紧凑" };
const FONT_SCALES = { sm: "小", md: "中（默认）", lg: "大" };

interface EmbedThemeFieldsProps {
  theme: EmbedTheme;
  disabled: boolean;
  onChange(fields: Partial<EmbedTheme>): void;
}

export function EmbedThemeFields({ theme, disabled, onChange }: EmbedThemeFieldsProps) {
  const heading = useId();
  const { appearance, accentColor, density, fontScale, showBranding } = theme;
  return (
    <section aria-labelledby={heading} className="grid grid-cols-1 gap-3 border-t pt-4">
      <h3 id={heading} className="text-ui">
        iframe 工作现场外观
      </h3>
      <div className="grid grid-cols-1 gap-3 sm:grid-cols-2">
        <Choice
          label="配色"
          labels={APPEARANCES}
          value={appearance}
          disabled={disabled}
          onChange={(chosen) => onChange({ appearance: chosen })}
        />
        <Field label="主色（气泡、链接）">
          <div className="flex gap-2">
            <input
              type="color"
              aria-label="主色"
              value={sanitizeAccentColor(accentColor, DEFAULT_EMBED_THEME.accentColor)}
              disabled={disabled}
              className="h-11 w-11 shrink-0 rounded-lg border border-input bg-transparent p-1 sm:h-9"
              onChange={({ target }) => onChange({ accentColor: target.value })}
            />
            <Input
              value={accentColor}
              disabled={disabled}
              spellCheck={false}
              className="font-mono"
              onValueChange={(typed) => onChange({ accentColor: typed })}
            />
          </div>
        </Field>
        <Choice
          label="密度"
          labels={DENSITIES}
          value={density}
          disabled={disabled}
          onChange={(chosen) => onChange({ density: chosen })}
        />
        <Choice
          label="字号"
          labels={FONT_SCALES}
          value={fontScale}
          disabled={disabled}
          onChange={(chosen) => onChange({ fontScale: chosen })}
        />
      </div>
      <Label className="font-normal">
        <Checkbox
          checked={showBranding}
          disabled={disabled}
          onCheckedChange={(shown) => onChange({ showBranding: shown })}
        />
        显示 Zavik 标识条
      </Label>
    </section>
  );
}

interface ChoiceProps<Value extends string> {
  label: string;
  /** By what is chosen. */
  labels: Record<Value, string>;
  value: Value;
  disabled: boolean;
  onChange(value: Value): void;
}

function Choice<Value extends string>(props: ChoiceProps<Value>) {
  const { label, labels, value, disabled, onChange } = props;
  return (
    <Field label={label}>
      <Select<Value>
        value={value}
        disabled={disabled}
        onValueChange={(chosen) => chosen !== null && onChange(chosen)}
      >
        <SelectTrigger className="w-full">
          <SelectValue>{labels[value]}</SelectValue>
        </SelectTrigger>
        <SelectContent>
          {(Object.keys(labels) as Value[]).map((choice) => (
            <SelectItem key={choice} value={choice}>
              {labels[choice]}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </Field>
  );
}
