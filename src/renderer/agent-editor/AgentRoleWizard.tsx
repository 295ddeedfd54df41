import { type FormEvent, useState } from "react";
import { type AgentRoleDraft, createAgentRoleDraft } from "@/renderer/client/agents/roleDrafts";
import { carryOut } from "@/renderer/client/orders";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import { Checkbox } from "@/renderer/kit/Checkbox";
import { copyText } from "@/renderer/kit/CopyButton";
import { Field } from "@/renderer/kit/Field";
import { Input } from "@/renderer/kit/Input";
import { Label } from "@/renderer/kit/Label";
import { SelectField } from "@/renderer/kit/SelectField";
import { Textarea } from "@/renderer/kit/Textarea";
import { AgentEditEmpty, AgentEditSectionHeading } from "./AgentEditSection";
import { failureText } from "./failureText";
import { calculatePermissionDiff } from "./roleDraft";

interface AgentRoleWizardProps {
  /** The template to begin with; where no others are offered, the only one. */
  templateId?: string;
  templates?: { id: string; name: string }[];
}

/** Describes a post for a new agent. What it would be allowed to do, an administrator may have to confirm. */
export function AgentRoleWizard({ templates = [], ...props }: AgentRoleWizardProps) {
  const [chosen, setTemplateId] = useState<string>();
  const templateId = chosen ?? props.templateId ?? templates[0]?.id;
  const [purpose, setPurpose] = useState("");
  const [projects, setProjects] = useState("");
  const [channel, setChannel] = useState("site_chat");
  const [isScheduled, setScheduled] = useState(false);
  const [cronExpression, setCronExpression] = useState("0 9 * * 1-5");
  const [token, setToken] = useState<string | null>(null);
  const filing = useAction();

  if (!templateId) {
    return (
      <AgentEditEmpty>
        暂无可用官方母版，无法使用岗位向导。请先在平台启用母版，或用右上角「新建数字员工」走完整配置。
      </AgentEditEmpty>
    );
  }

  const draft: AgentRoleDraft = {
    purpose,
    templateId,
    projectIds: projects.split(",").flatMap((id) => id.trim() || []),
    skillInstallationIds: [],
    mcpConnectionIds: [],
    schedule: isScheduled ? { cronExpression, taskPrompt: purpose } : undefined,
    worksite: { type: channel, policyConfig: {} },
  };
  const { risk, additions } = calculatePermissionDiff(draft);
  const needsApproval = risk === "REQUIRES_APPROVAL";

  function submit(event: FormEvent) {
    event.preventDefault();
    void filing.run(async () => {
      const { confirmationToken } = await carryOut(() => createAgentRoleDraft(draft));
      setToken(confirmationToken);
    });
  }

  return (
    <form className="grid grid-cols-1 gap-4" onSubmit={submit}>
      <AgentEditSectionHeading
        title="创建数字员工岗位"
        description="用业务语言描述岗位；高风险配置会进入管理员审批，不会直接写活配置。"
      />
      {templates.length > 1 && (
        <SelectField
          label="基于官方母版"
          value={templateId}
          options={templates.map(({ id, name }) => [id, name])}
          onChange={setTemplateId}
        />
      )}
      <Field label="岗位目标">
        <Textarea
          value={purpose}
          rows={3}
          placeholder="例如：每周汇总销售项目进展并提醒负责人"
          onChange={({ target }) => setPurpose(target.value)}
        />
      </Field>
      <div className="grid gap-4 sm:grid-cols-2">
        <Field label="服务项目 ID（逗号分隔）">
          <Input
            value={projects}
            placeholder="可选，系统会校验组织归属"
            onValueChange={setProjects}
          />
        </Field>
        <Field label="可见交付渠道">
          <Input value={channel} onValueChange={setChannel} />
        </Field>
      </div>
      <Label className="font-normal">
        <Checkbox checked={isScheduled} onCheckedChange={setScheduled} />
        需要定时执行
      </Label>
      {isScheduled && (
        <Input
          value={cronExpression}
          aria-label="Cron 表达式"
          className="font-mono"
          onValueChange={setCronExpression}
        />
      )}
      {needsApproval && (
        <section className="rounded-lg border border-warning/28 bg-warning/6 px-3 py-2">
          <h4>需要审批</h4>
          <ul>
            {additions.map((line) => (
              <li key={line}>{line}</li>
            ))}
          </ul>
        </section>
      )}
      {token !== null && <ConfirmationToken token={token} />}
      {filing.error !== undefined && (
        <p role="alert" className="text-destructive">
          {failureText(filing.error, "保存岗位草稿失败")}
        </p>
      )}
      <Button type="submit" busy={filing.busy} disabled={!purpose.trim()} className="w-fit">
        {needsApproval ? "提交审批" : "保存岗位草稿"}
      </Button>
    </form>
  );
}

function ConfirmationToken({ token }: { token: string }) {
  return (
    <section role="status" className="grid gap-2 rounded-lg border bg-surface px-3 py-2">
      <h4>草稿已创建，请保存一次性确认令牌</h4>
      <p>若创建者不是管理员，请复制令牌并通过安全渠道交给组织管理员；令牌不会再次显示。</p>
      <div className="flex gap-2">
        <Input readOnly value={token} aria-label="一次性确认令牌" className="font-mono" />
        <Button variant="outline" onClick={() => copyText(token)}>
          复制令牌
        </Button>
      </div>
    </section>
  );
}
