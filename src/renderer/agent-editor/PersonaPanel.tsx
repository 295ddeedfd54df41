import { Plus } from "lucide-react";
import type { ModelEndpoint, SuggestedPrompt } from "@/renderer/client/chats/agentBootstrap";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import type { Load } from "@/renderer/client/loading";
import { Button } from "@/renderer/kit/Button";
import { Field } from "@/renderer/kit/Field";
import { SelectField } from "@/renderer/kit/SelectField";
import { Textarea } from "@/renderer/kit/Textarea";
import { AgentEditHint } from "./AgentEditSection";
import { CursorCloudModelField } from "./CursorCloudModelField";
import { FieldRows } from "./FieldRows";
import { LineField } from "./LineField";
import type { AgentFormState } from "./useAgentForm";

/** Stands for the organisation's default endpoint, which has no id. */
const MODEL_ENDPOINT_DEFAULT_SENTINEL = "__default_model_endpoint__";
const DEFAULT_ENDPOINT_LABEL = "使用全局默认端点";

interface PersonaPanelProps {
  form: AgentFormState;
  endpoints: Load<ModelEndpoint[]>;
}

/** Who the agent is and how it speaks. */
export function PersonaPanel({ form, endpoints }: PersonaPanelProps) {
  const { values, change, readOnly, facts } = form;
  /** Marks what a save would ask for. */
  const isMissing = (text: string) => !readOnly && !text.trim();
  return (
    <div className="grid grid-cols-1 gap-4">
      <div className="grid @lg:grid-cols-3 gap-4">
        <Field label="名称" required>
          <LineField
            id="edit-name"
            aria-invalid={isMissing(values.name)}
            value={values.name}
            placeholder="例如：数据汇总数字员工"
            disabled={readOnly || facts.isDefaultChatAgent}
            onValueChange={(name) => change({ name })}
          />
        </Field>
        <Field label="简介" required className="@lg:col-span-2">
          <LineField
            id="edit-description"
            aria-invalid={isMissing(values.description)}
            value={values.description}
            placeholder="一句话介绍这个数字员工做什么"
            disabled={readOnly}
            onValueChange={(description) => change({ description })}
          />
        </Field>
      </div>
      {values.cursorCloud ? (
        <CursorCloudModelField form={form} settings={values.cursorCloud} />
      ) : (
        <ModelEndpointField form={form} endpoints={endpoints} />
      )}
      <Field label="系统提示词" required>
        <Textarea
          id="edit-system-prompt"
          aria-invalid={isMissing(values.systemPrompt)}
          value={values.systemPrompt}
          placeholder="你是一个专业的数据分析师..."
          rows={8}
          disabled={readOnly}
          className="max-h-[60vh] min-h-48 disabled:max-h-none font-mono text-ui leading-[1.65]"
          onChange={({ target }) => change({ systemPrompt: target.value })}
        />
      </Field>
      <Field label="对话欢迎语">
        <Textarea
          id="edit-welcome-message"
          value={values.welcomeMessage}
          placeholder="你好，我是你的项目助手。我可以帮你…"
          rows={3}
          disabled={readOnly}
          className="max-h-[60vh] min-h-24 disabled:max-h-none"
          onChange={({ target }) => change({ welcomeMessage: target.value })}
        />
      </Field>
      <SuggestedPrompts
        prompts={values.suggestedPrompts}
        disabled={readOnly}
        onChange={(suggestedPrompts) => change({ suggestedPrompts })}
      />
    </div>
  );
}

function ModelEndpointField({ form, endpoints }: PersonaPanelProps) {
  const { saved, values, facts, change, readOnly } = form;
  const names = new Map([[MODEL_ENDPOINT_DEFAULT_SENTINEL, DEFAULT_ENDPOINT_LABEL]]);
  // The list may be late, or leave out the one that others have chosen.
  if (saved.modelEndpointId && facts.modelEndpointName) {
    names.set(saved.modelEndpointId, facts.modelEndpointName);
  }
  for (const { id, name } of endpoints.value ?? []) names.set(id, name);
  return (
    <div className="grid grid-cols-1 gap-1">
      <SelectField
        label="模型端点"
        value={values.modelEndpointId ?? MODEL_ENDPOINT_DEFAULT_SENTINEL}
        options={[...names]}
        disabled={readOnly}
        onChange={(id) =>
          change({ modelEndpointId: id === MODEL_ENDPOINT_DEFAULT_SENTINEL ? null : id })
        }
      />
      <LoadedContent of={endpoints} />
    </div>
  );
}

interface SuggestedPromptsProps {
  prompts: SuggestedPrompt[];
  disabled: boolean;
  onChange(prompts: SuggestedPrompt[]): void;
}

/** What a new chat offers to ask. Unfinished rows are kept here, but never saved. */
function SuggestedPrompts({ prompts, disabled, onChange }: SuggestedPromptsProps) {
  return (
    <section aria-label="建议输入选项" className="grid grid-cols-1 gap-1">
      <header className="flex items-center justify-between text-soft-foreground">
        建议输入选项
        <Button
          variant="outline"
          size="xs"
          disabled={disabled}
          onClick={() => onChange([...prompts, { label: "", text: "" }])}
        >
          <Plus aria-hidden />
          添加
        </Button>
      </header>
      {prompts.length === 0 ? (
        <AgentEditHint>暂无自定义建议。</AgentEditHint>
      ) : (
        <FieldRows
          rows={prompts}
          columns={[
            { name: "label", placeholder: "按钮文案", required: true, className: "w-1/3" },
            {
              name: "text",
              placeholder: "填入输入框的完整问题",
              required: true,
              className: "flex-1",
            },
          ]}
          removeLabel="删除建议"
          disabled={disabled}
          onChange={onChange}
        />
      )}
    </section>
  );
}
