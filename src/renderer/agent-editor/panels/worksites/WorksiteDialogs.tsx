import { type ReactNode, useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import {
  DialogClose,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/renderer/kit/Dialog";
import { Field } from "@/renderer/kit/Field";
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "@/renderer/kit/Select";
import {
  draftOfWorksite,
  NEW_WORKSITE,
  SwitchRow,
  settingsOfDraft,
  WorksiteFields,
} from "./WorksiteFields";
import { isExternalWebhookPlatform } from "./webhookPolicy";
import {
  type AgentWorksite,
  slugifyWorksiteBase,
  type WorksiteCalls,
  type WorksitePickerEndpoint,
} from "./worksites";

interface WorksiteCreationProps {
  agentId: string;
  endpoints: WorksitePickerEndpoint[];
  create: WorksiteCalls["create"];
  onDone(): void;
}

/** Gives an agent a place on a channel. */
export function WorksiteCreation({ agentId, endpoints, create, onDone }: WorksiteCreationProps) {
  const [draft, setDraft] = useState(NEW_WORKSITE);
  const [endpointId, setEndpointId] = useState<string | null>(null);
  const [isActive, setActive] = useState(false);
  const endpoint = endpoints.find(({ id }) => id === endpointId);
  const isWebhook = isExternalWebhookPlatform(endpoint?.platform ?? "");

  function chooseEndpoint(id: string | null) {
    const chosen = endpoints.find((each) => each.id === id);
    if (!chosen) return;
    setEndpointId(chosen.id);
    if (isExternalWebhookPlatform(chosen.platform)) {
      setDraft({ ...draft, responseMode: "SILENT_INGEST", channelFlow: "INBOUND" });
    }
  }

  async function submit() {
    const settings = settingsOfDraft(draft, isWebhook);
    if (!endpoint || !settings.name) throw new Error("请选择连接资源并填写工作现场名称");
    const random = Math.random().toString(36).slice(2, 8);
    const slug = settings.slug || `${slugifyWorksiteBase(settings.name)}-${random}`;
    await create(agentId, { ...settings, slug, endpointId: endpoint.id, isActive });
    onDone();
  }

  return (
    <WorksiteForm
      title="新建工作现场"
      description="绑定组织内的连接资源（企业微信、钉钉等）。启用前会校验数字员工是否可作为网关 Worker。"
      submitLabel="创建"
      submit={submit}
    >
      <Field label="连接资源">
        <Select value={endpointId} onValueChange={chooseEndpoint}>
          <SelectTrigger className="w-full">
            <SelectValue>{endpoint?.name ?? "选择端点"}</SelectValue>
          </SelectTrigger>
          <SelectContent>
            {endpoints.length === 0 && (
              <SelectItem value={null} disabled>
                选择端点
              </SelectItem>
            )}
            {endpoints.map((each) => (
              <SelectItem key={each.id} value={each.id} disabled={obstacle(each) !== ""}>
                {each.name}{" "}
                <span className="text-muted-foreground">
                  ({each.platform}/{each.mode})
                </span>
                {obstacle(each)}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </Field>
      <WorksiteFields
        draft={draft}
        isWebhook={isWebhook}
        nameLabel="工作现场名称"
        slugLabel="英文标识（Slug，留空则自动生成）"
        onChange={(fields) => setDraft({ ...draft, ...fields })}
      />
      <SwitchRow label="创建后立即启用（ACTIVE）" checked={isActive} onChange={setActive} />
    </WorksiteForm>
  );
}

function obstacle({ blockedByOtherAgent, existingWorksiteIdForAgent }: WorksitePickerEndpoint) {
  if (blockedByOtherAgent) return " — 已被其他数字员工占用";
  return existingWorksiteIdForAgent ? " — 已为当前数字员工配置" : "";
}

interface WorksiteEditingProps {
  worksite: AgentWorksite;
  update: WorksiteCalls["update"];
  onDone(): void;
}

export function WorksiteEditing({ worksite, update, onDone }: WorksiteEditingProps) {
  const [draft, setDraft] = useState(() => draftOfWorksite(worksite));
  const { id, endpoint, policyConfig } = worksite;
  const isWebhook = isExternalWebhookPlatform(endpoint?.platform ?? "");

  async function submit() {
    const settings = settingsOfDraft(draft, isWebhook, policyConfig);
    if (!settings.name || !settings.slug) throw new Error("请填写名称与 slug");
    await update(id, settings);
    onDone();
  }

  return (
    <WorksiteForm
      title="编辑工作现场"
      description="修改名称、slug 与策略；启停请使用列表中的开关。"
      submitLabel="保存"
      submit={submit}
    >
      <WorksiteFields
        draft={draft}
        isWebhook={isWebhook}
        nameLabel="名称"
        slugLabel="Slug"
        onChange={(fields) => setDraft({ ...draft, ...fields })}
      />
    </WorksiteForm>
  );
}

interface WorksiteFormProps {
  title: string;
  description: string;
  submitLabel: string;
  submit(): Promise<void>;
  children: ReactNode;
}

function WorksiteForm({ title, description, submitLabel, submit, children }: WorksiteFormProps) {
  const saving = useAction();
  return (
    <>
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
        <DialogDescription>{description}</DialogDescription>
      </DialogHeader>
      {children}
      <ActionError error={saving.error} />
      <DialogFooter>
        <DialogClose render={<Button variant="outline" size="sm" />}>取消</DialogClose>
        <Button size="sm" busy={saving.busy} onClick={() => saving.run(submit)}>
          {submitLabel}
        </Button>
      </DialogFooter>
    </>
  );
}
