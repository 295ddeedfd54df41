import { useId } from "react";
import { Checkbox } from "@/renderer/kit/Checkbox";
import { Field } from "@/renderer/kit/Field";
import { Input } from "@/renderer/kit/Input";
import { Label } from "@/renderer/kit/Label";
import { SelectField } from "@/renderer/kit/SelectField";
import { DEFAULT_EMBED_THEME, type EmbedTheme, sanitizeAccentColor } from "./embedTheme";

const APPEARANCES = [
  ["light", "浅色（适合多数官网）"],
  ["dark", "深色（终端风）"],
] as const;
const DENSITIES = [
  ["comfortable", "舒适"],
  ["compact", "紧凑"],
] as const;
const FONT_SCALES = [
  ["sm", "小"],
  ["md", "中（默认）"],
  ["lg", "大"],
] as const;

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
        <SelectField
          label="配色"
          options={APPEARANCES}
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
        <SelectField
          label="密度"
          options={DENSITIES}
          value={density}
          disabled={disabled}
          onChange={(chosen) => onChange({ density: chosen })}
        />
        <SelectField
          label="字号"
          options={FONT_SCALES}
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
