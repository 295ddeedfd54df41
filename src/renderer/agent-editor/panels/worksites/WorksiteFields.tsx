import { useId } from "react";
import { Field } from "@/renderer/kit/Field";
import { Input } from "@/renderer/kit/Input";
import { Label } from "@/renderer/kit/Label";
import { SelectField } from "@/renderer/kit/SelectField";
import { Switch } from "@/renderer/kit/Switch";
import { parseDebounce, resolveWebhookWorksitePolicy } from "./webhookPolicy";
import {
  WORKSITE_CHANNEL_FLOW_OPTIONS,
  WORKSITE_RESPONSE_MODE_OPTIONS,
  type WorksiteSettings,
} from "./worksites";

/** The settings as they stand in the fields. */
interface WorksiteDraft extends Omit<WorksiteSettings, "policyConfig"> {
  autoRun: boolean;
  debugOnly: boolean;
  debounce: string;
}

export function draftOfWorksite(settings: WorksiteSettings): WorksiteDraft {
  const { name, slug, responseMode, channelFlow, policyConfig } = settings;
  const { autoRun, debugOnly, debounceWindowSeconds } = resolveWebhookWorksitePolicy(policyConfig);
  const debounce = String(debounceWindowSeconds);
  return { name, slug, responseMode, channelFlow, autoRun, debugOnly, debounce };
}

export const NEW_WORKSITE = draftOfWorksite({
  name: "",
  slug: "",
  responseMode: "SYNC_REPLY",
  channelFlow: "BIDIRECTIONAL",
  policyConfig: undefined,
});

/** What the fields don't show of a stored policy stays as it is. */
export function settingsOfDraft(
  draft: WorksiteDraft,
  isWebhook: boolean,
  stored?: unknown,
): WorksiteSettings {
  const { autoRun, debugOnly, debounce, name, slug, ...modes } = draft;
  const debounceWindowSeconds = parseDebounce(debounce);
  const policyConfig = isWebhook
    ? { ...resolveWebhookWorksitePolicy(stored), autoRun, debugOnly, debounceWindowSeconds }
    : undefined;
  return { ...modes, name: name.trim(), slug: slug.trim(), policyConfig };
}

interface WorksiteFieldsProps {
  draft: WorksiteDraft;
  isWebhook: boolean;
  nameLabel: string;
  slugLabel: string;
  onChange(fields: Partial<WorksiteDraft>): void;
}

export function WorksiteFields(props: WorksiteFieldsProps) {
  const { draft, isWebhook, nameLabel, slugLabel, onChange } = props;
  return (
    <>
      <Field label={nameLabel}>
        <Input
          value={draft.name}
          placeholder="例如：企微客服现场"
          onValueChange={(name) => onChange({ name })}
        />
      </Field>
      <Field label={slugLabel}>
        <Input
          value={draft.slug}
          placeholder="小写字母、数字、连字符"
          className="font-mono"
          onValueChange={(slug) => onChange({ slug })}
        />
      </Field>
      <SelectField
        label="响应模式"
        options={Object.entries(WORKSITE_RESPONSE_MODE_OPTIONS)}
        value={draft.responseMode}
        onChange={(responseMode) => onChange({ responseMode })}
      />
      <SelectField
        label="通信流向"
        options={Object.entries(WORKSITE_CHANNEL_FLOW_OPTIONS)}
        value={draft.channelFlow}
        onChange={(channelFlow) => onChange({ channelFlow })}
      />
      {isWebhook && (
        <fieldset className="grid gap-3 rounded-lg border p-3">
          <legend className="px-1">Webhook 策略</legend>
          <SwitchRow
            label="Filter 放行后自动运行数字员工"
            checked={draft.autoRun}
            onChange={(autoRun) => onChange({ autoRun })}
          />
          <SwitchRow
            label="仅记录调试（不触发）"
            checked={draft.debugOnly}
            onChange={(debugOnly) => onChange({ debugOnly })}
          />
          <Field label="去抖窗口（秒）">
            <Input
              type="number"
              min={0}
              value={draft.debounce}
              onValueChange={(debounce) => onChange({ debounce })}
            />
          </Field>
        </fieldset>
      )}
    </>
  );
}

interface SwitchRowProps {
  label: string;
  checked: boolean;
  onChange(checked: boolean): void;
}

export function SwitchRow({ label, checked, onChange }: SwitchRowProps) {
  const id = useId();
  return (
    <div className="flex items-center justify-between gap-4">
      <Label htmlFor={id} className="font-normal">
        {label}
      </Label>
      <Switch id={id} checked={checked} onCheckedChange={onChange} />
    </div>
  );
}
