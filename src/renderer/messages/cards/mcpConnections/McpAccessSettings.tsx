import type { McpAccess } from "@/renderer/client/chats/confirmations";
import { riskConfirmMessage } from "@/renderer/client/mcpAccess/accessRisks";
import { McpSubjectPicker, type Subject } from "@/renderer/client/mcpAccess/McpSubjectPicker";
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from "@/renderer/kit/Collapsible";
import { confirm } from "@/renderer/kit/questions";
import { Segment, Segmented } from "@/renderer/kit/Segmented";
import { Switch } from "@/renderer/kit/Switch";

const scopes: Record<McpAccess["visibilityScope"], string> = {
  SELF: "仅自己",
  SUBJECTS: "指定主体",
  ORG: "全组织",
};

const credentialModes: Record<McpAccess["credentialMode"], string> = {
  SHARED: "共享凭据",
  PER_SUBJECT: "各备凭据",
};

const explanations: Record<McpAccess["discoverability"], string> = {
  ORG_CATALOG: "开启后，未授权的组织成员可在脱敏目录中发现此连接并申请访问。",
  PRIVATE: "私有：未授权成员不可发现此连接。",
};

interface ChoiceProps<Value extends string> {
  caption: string;
  labels: Record<Value, string>;
  value: Value;
  disabled?: boolean;
  onChange(value: Value): void;
}

/** One of a few, with its name above it. */
export function Choice<Value extends string>(props: ChoiceProps<Value>) {
  const { caption, labels, value, disabled, onChange } = props;
  return (
    <div className="grid grid-cols-1 justify-items-start gap-1.5">
      <span className="text-muted-foreground text-xs">{caption}</span>
      <Segmented aria-label={caption} value={value} disabled={disabled} onValueChange={onChange}>
        {(Object.entries(labels) as [Value, string][]).map(([choice, label]) => (
          <Segment
            key={choice}
            value={choice}
            className="h-auto max-w-full whitespace-normal py-1 leading-4"
          >
            {label}
          </Segment>
        ))}
      </Segmented>
    </div>
  );
}

interface McpAccessSettingsProps {
  value: McpAccess;
  users: Subject[];
  agents: Subject[];
  disabled?: boolean;
  onChange(access: McpAccess): void;
}

/** Who may use an MCP connection, find it, and bring a credential to it. */
export function McpAccessSettings(props: McpAccessSettingsProps) {
  const { value, users, agents, disabled, onChange } = props;
  const { visibilityScope, discoverability, credentialMode, subjectUserIds, subjectAgentIds } =
    value;
  const hasMembers = visibilityScope === "SUBJECTS";
  const count = subjectAgentIds.length + (hasMembers ? subjectUserIds.length : 0);

  async function change(fields: Partial<McpAccess>) {
    const question = riskConfirmMessage(fields);
    if (!question || (await confirm(question))) onChange({ ...value, ...fields });
  }

  return (
    <section aria-label="访问设置" className="grid grid-cols-1 gap-3">
      <b>访问设置</b>
      <Collapsible>
        <CollapsibleTrigger>
          {hasMembers ? "指定主体" : "授权数字员工"}
          {count > 0 && `（${count}）`}
        </CollapsibleTrigger>
        <CollapsibleContent className="pt-1">
          <McpSubjectPicker
            users={users}
            agents={agents}
            selectedUserIds={subjectUserIds}
            selectedAgentIds={subjectAgentIds}
            layout={hasMembers ? "grid" : "agentsOnly"}
            disabled={disabled}
            onChange={({ userIds, agentIds }) =>
              change({
                // What only the owner uses has no other members, whoever was chosen before.
                subjectUserIds: visibilityScope === "SELF" ? [] : userIds,
                subjectAgentIds: agentIds,
              })
            }
          />
        </CollapsibleContent>
      </Collapsible>
      <p className="border-t pt-3 text-muted-foreground text-xs">可见范围与凭据</p>
      <Choice
        caption="可见范围"
        labels={scopes}
        value={visibilityScope}
        disabled={disabled}
        onChange={(scope) => change({ visibilityScope: scope })}
      />
      <div className="flex items-center gap-3">
        <p className="flex-1">
          组织内可发现
          <small className="block text-muted-foreground text-xs">
            {explanations[discoverability]}
          </small>
        </p>
        <Switch
          aria-label="组织内可发现"
          checked={discoverability === "ORG_CATALOG"}
          disabled={disabled}
          onCheckedChange={(isOn) => change({ discoverability: isOn ? "ORG_CATALOG" : "PRIVATE" })}
        />
      </div>
      <Choice
        caption="凭据模式"
        labels={credentialModes}
        value={credentialMode}
        disabled={disabled}
        onChange={(mode) => change({ credentialMode: mode })}
      />
    </section>
  );
}
