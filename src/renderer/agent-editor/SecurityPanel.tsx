import { Trash2 } from "lucide-react";
import { type ReactNode, useId } from "react";
import { listOrganizationAgents } from "@/renderer/client/chats/agentBootstrap";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { together, useLoaded } from "@/renderer/client/loading";
import { McpSubjectPicker } from "@/renderer/client/mcpAccess/McpSubjectPicker";
import { listOrganizationMembers } from "@/renderer/client/members";
import { Button } from "@/renderer/kit/Button";
import { Label } from "@/renderer/kit/Label";
import { Switch } from "@/renderer/kit/Switch";
import { AgentEditHint, AgentEditSections } from "./AgentEditSection";
import {
  AgentIdentityTokensPanel,
  type AgentIdentityTokensPanelProps,
} from "./AgentIdentityTokensPanel";
import { CapabilityVisibilitySelect } from "./CapabilityVisibilitySelect";
import type { AgentFormState } from "./useAgentForm";
import { VisibilityHelp } from "./VisibilityHelp";

interface SecurityPanelProps {
  form: AgentFormState;
  /** An agent that was stored for its creator alone stays theirs. */
  isScopeLocked: boolean;
  identityTokens?: AgentIdentityTokensPanelProps;
  onDelete(): void;
}

/** Who may see and use the agent, and whether it works at all. */
export function SecurityPanel(props: SecurityPanelProps) {
  const { form, isScopeLocked, identityTokens, onDelete } = props;
  const { values, change, readOnly, facts } = form;
  const scopeLabel = useId();
  return (
    <AgentEditSections>
      <section className="grid gap-4">
        <div className="grid justify-items-start gap-2">
          <div className="flex items-center gap-1">
            <span id={scopeLabel} className="text-soft-foreground">
              可见范围
            </span>
            <VisibilityHelp />
          </div>
          <CapabilityVisibilitySelect
            aria-labelledby={scopeLabel}
            value={values.visibilityScope}
            disabled={readOnly || isScopeLocked}
            onChange={(visibilityScope) => change({ visibilityScope })}
          />
        </div>
        {values.visibilityScope === "SUBJECTS" && <Subjects form={form} />}
        <SwitchRow
          id="edit-is-enabled"
          label="启用数字员工"
          hint="关闭后停止对话与自动执行。"
          checked={values.isEnabled}
          disabled={readOnly || facts.isDefaultChatAgent}
          onChange={(isEnabled) => change({ isEnabled })}
        />
        <SwitchRow
          id="edit-scoped-tool-access"
          label="受限身份"
          hint="工具读写限定到可检索项目。"
          checked={values.scopedToolAccess}
          disabled={readOnly}
          onChange={(scopedToolAccess) => change({ scopedToolAccess })}
        />
      </section>
      {identityTokens && values.id && <AgentIdentityTokensPanel {...identityTokens} />}
      {form.canDelete && (
        <Row label="删除数字员工" hint="删除不可恢复。">
          <Button variant="destructive" size="sm" disabled={form.busy} onClick={onDelete}>
            <Trash2 aria-hidden />
            删除
          </Button>
        </Row>
      )}
    </AgentEditSections>
  );
}

/** The members and agents that may use the agent. */
function Subjects({ form }: { form: AgentFormState }) {
  const { values, change, readOnly } = form;
  const members = useLoaded("members", listOrganizationMembers);
  const agents = useLoaded("agents", listOrganizationAgents);
  return (
    <LoadedContent of={together(members, agents)}>
      <McpSubjectPicker
        users={members.value?.map(({ userId, label }) => ({ id: userId, label })) ?? []}
        agents={
          agents.value
            ?.filter(({ id }) => id !== values.id)
            .map(({ id, name }) => ({ id, label: name })) ?? []
        }
        selectedUserIds={values.subjectUserIds}
        selectedAgentIds={values.subjectAgentIds}
        disabled={readOnly}
        onChange={({ userIds, agentIds }) =>
          change({ subjectUserIds: userIds, subjectAgentIds: agentIds })
        }
      />
    </LoadedContent>
  );
}

interface RowProps {
  /** Of the control that the label names. */
  id?: string;
  label: string;
  hint: string;
  children: ReactNode;
}

function Row({ id, label, hint, children }: RowProps) {
  return (
    <div className="flex items-center gap-4">
      <div className="min-w-0 flex-1">
        {id ? <Label htmlFor={id}>{label}</Label> : <b>{label}</b>}
        <AgentEditHint>{hint}</AgentEditHint>
      </div>
      {children}
    </div>
  );
}

interface SwitchRowProps extends Omit<RowProps, "children"> {
  id: string;
  checked: boolean;
  disabled: boolean;
  onChange(checked: boolean): void;
}

function SwitchRow({ checked, disabled, onChange, ...row }: SwitchRowProps) {
  return (
    <Row {...row}>
      <Switch id={row.id} checked={checked} disabled={disabled} onCheckedChange={onChange} />
    </Row>
  );
}
