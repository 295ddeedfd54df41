import { Field } from "@/renderer/kit/Field";
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "@/renderer/kit/Select";
import { Spinner } from "@/renderer/kit/Status";
import type { CursorCloudSettings } from "./cursorCloud";
import { failureText } from "./failureText";
import type { AgentFormState } from "./useAgentForm";
import { CURSOR_UNREACHABLE } from "./useCursorModels";

/** Stands for no model of its own, since a select has no empty value. */
const CURSOR_CLOUD_MODEL_AUTO = "__auto__";

interface CursorCloudModelFieldProps {
  form: AgentFormState;
  settings: CursorCloudSettings;
}

export function CursorCloudModelField({ form, settings }: CursorCloudModelFieldProps) {
  const { cursorModels, change, readOnly } = form;
  const { value, error, loading } = cursorModels;
  const models = value?.models ?? [];
  const modelId = settings.modelId.trim();
  const isListed = models.some(({ id }) => id === modelId);
  return (
    <Field
      label={<>Cursor 云端模型 {loading && <Spinner />}</>}
      hint={value?.hint && <span className="text-warning">{value.hint}</span>}
      error={error !== undefined && failureText(error, "获取模型列表失败", CURSOR_UNREACHABLE)}
    >
      <Select
        value={modelId || CURSOR_CLOUD_MODEL_AUTO}
        disabled={readOnly}
        onValueChange={(chosen) =>
          chosen &&
          change({
            cursorCloud: { ...settings, modelId: chosen === CURSOR_CLOUD_MODEL_AUTO ? "" : chosen },
          })
        }
      >
        <SelectTrigger id="edit-cursor-cloud-model" className="w-full font-mono">
          <SelectValue placeholder="选择模型或留空 Auto" />
        </SelectTrigger>
        <SelectContent className="font-mono">
          <SelectItem value={CURSOR_CLOUD_MODEL_AUTO}>默认（Auto · 跟随 Cursor 账号）</SelectItem>
          {modelId && !isListed && <SelectItem value={modelId}>{`已保存：${modelId}`}</SelectItem>}
          {models.map(({ id, displayName, recommended }) => (
            <SelectItem key={id} value={id}>
              {[displayName, ...(recommended ? ["推荐"] : []), id].join(" · ")}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </Field>
  );
}
