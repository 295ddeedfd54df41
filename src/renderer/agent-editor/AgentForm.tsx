import { MessageCircle, Save } from "lucide-react";
import { useRef, useState } from "react";
import { listModelEndpoints, type ModelEndpoint } from "@/renderer/client/chats/agentBootstrap";
import { BackToPlugins } from "@/renderer/client/links/BackToPlugins";
import { useLoaded, useRenewed } from "@/renderer/client/loading";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { SpokenStatus } from "@/renderer/kit/Status";
import { Tab, Tabs, TabsList } from "@/renderer/kit/Tabs";
import { AgentAvatarDialog } from "./AgentAvatarDialog";
import { AgentEditSections } from "./AgentEditSection";
import type { AgentIdentityTokensPanelProps } from "./AgentIdentityTokensPanel";
import { AgentProfile } from "./AgentProfile";
import { AgentRoleWizard } from "./AgentRoleWizard";
import { MemoryTab, RunTab, WorksiteTab } from "./AgentTabs";
import { CursorConnectionPanel } from "./CursorConnectionPanel";
import { DeleteAgentDialog } from "./DeleteAgentDialog";
import { LastingTabPanel } from "./LastingTabPanel";
import type { EditableAgent } from "./loadDesktopAgentEditor";
import { McpConnectionsPanel } from "./McpConnectionsPanel";
import { PersonaPanel } from "./PersonaPanel";
import { AgentSkillPacksPanel } from "./panels/AgentSkillPacksPanel";
import { SecurityPanel } from "./SecurityPanel";
import { type AgentFormState, useAgentForm } from "./useAgentForm";

const TABS = [
  { id: "persona", label: "人设" },
  { id: "skills", label: "技能" },
  { id: "memory", label: "记忆" },
  { id: "worksite", label: "现场" },
  { id: "run", label: "定时" },
  { id: "security", label: "安全" },
] as const;

/** A bar that stays in sight. The line below it runs on to the edges of the page. */
const barClasses =
  "sticky z-2 h-12 border-b bg-background px-(--page-gutter) [border-image:linear-gradient(var(--border),var(--border))_0_fill/calc(100%-1px)_0_0/0_100vw]";

function modelLabelOf(form: AgentFormState, endpoints: ModelEndpoint[] = []) {
  const { values, facts, cursorModels } = form;
  const modelId = values.cursorCloud?.modelId.trim();
  const model = cursorModels.value?.models.find(({ id }) => id === modelId);
  const endpoint = endpoints.find(({ id }) => id === values.modelEndpointId);
  const label = values.cursorCloud
    ? model?.displayName || modelId
    : (facts.modelEndpointName ?? endpoint?.name);
  return label || "默认模型";
}

interface AgentFormProps {
  agent: EditableAgent;
  /** Offers whoever makes a new agent to describe its post instead. */
  roleDraftTemplateId?: string;
  /** The tokens by which outside programs act as the agent. */
  identityTokens?: AgentIdentityTokensPanelProps;
}

/**
 * Edits one agent, or makes one that has no id yet. The component belongs to this one, with its id
 * as `key`.
 */
export function AgentForm({ agent, roleDraftTemplateId, identityTokens }: AgentFormProps) {
  const form = useAgentForm(agent);
  const { id } = form.saved;
  const tabs = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const [isChoosingAvatar, setChoosingAvatar] = useState(false);
  const [isDeleting, setDeleting] = useState(false);
  const { initialData } = agent;
  const endpoints = useRenewed(useLoaded(initialData.id, listModelEndpoints));
  const { values, readOnly, failure } = form;
  const mayUse = form.facts.canOperateByUsage;
  const mayChat = mayUse && id !== "";
  const panel = { agentId: id, readOnly };

  /** What it says of a failure is said in the dialog. */
  function showDeletion(open: boolean) {
    form.forgetFailure();
    setDeleting(open);
  }

  /** Another tab begins at its top, however far the last one was scrolled. */
  function showFromTop() {
    const end = tabs.current?.getBoundingClientRect().bottom ?? 0;
    const start = content.current?.getBoundingClientRect().top ?? end;
    if (start < end) content.current?.scrollIntoView();
  }

  const chat = {
    onClick: form.openChat,
    disabled: !values.isEnabled,
    busy: form.isChatOpening,
  };
  // Only these buttons save: an Enter in a field would lead away from what is half written.
  const save = { onClick: form.save, disabled: !form.canSave, busy: form.busy };

  const panels = {
    persona: <PersonaPanel form={form} endpoints={endpoints} />,
    skills: (
      <AgentEditSections>
        {values.cursorCloud ? (
          <CursorConnectionPanel form={form} settings={values.cursorCloud} />
        ) : (
          <McpConnectionsPanel form={form} />
        )}
        {id && <AgentSkillPacksPanel {...panel} />}
      </AgentEditSections>
    ),
    memory: <MemoryTab {...panel} />,
    worksite: <WorksiteTab {...panel} />,
    run: <RunTab schedules={form.schedules} runs={form.runs} mayUse={mayUse} {...panel} />,
    security: (
      <SecurityPanel
        form={form}
        isScopeLocked={initialData.id !== "" && initialData.visibilityScope === "SELF"}
        identityTokens={identityTokens}
        onDelete={() => showDeletion(true)}
      />
    ),
  };

  return (
    <Tabs
      defaultValue="persona"
      onValueChange={showFromTop}
      className="mx-auto grid w-full max-w-[calc(2*var(--page-gutter)+16.5rem+2.5rem+48rem)] grid-cols-1 min-[960px]:grid-cols-[calc(var(--page-gutter)+16.5rem)_minmax(0,1fr)]"
    >
      <div className={cn(barClasses, "top-0 flex items-center")}>
        <BackToPlugins />
        <span className="flex-1" />
        <span className="flex gap-1 lg:hidden">
          {mayChat && (
            <IconButton label="开始对话" {...chat}>
              <MessageCircle aria-hidden />
            </IconButton>
          )}
          <IconButton label={form.saveLabel} {...save}>
            <Save aria-hidden />
          </IconButton>
        </span>
      </div>
      <AgentProfile
        form={form}
        modelLabel={modelLabelOf(form, endpoints.value)}
        onEditAvatar={() => setChoosingAvatar(true)}
      >
        <div className="hidden w-full grid-flow-col auto-cols-fr gap-2 lg:grid">
          {mayChat && (
            <Button variant="outline" size="sm" {...chat}>
              开始对话
            </Button>
          )}
          <Button size="sm" {...save}>
            {form.saveLabel}
          </Button>
        </div>
      </AgentProfile>
      <div
        ref={tabs}
        className={cn(
          barClasses,
          "top-12 min-[960px]:top-0 min-[960px]:col-start-2 min-[960px]:row-start-1 min-[960px]:pl-10",
        )}
      >
        <TabsList variant="line" aria-label="数字员工" className="h-full">
          {TABS.map(({ id, label }) => (
            <Tab key={id} value={id}>
              {label}
            </Tab>
          ))}
        </TabsList>
      </div>
      <div
        ref={content}
        className="@container legible grid min-w-0 scroll-mt-24 min-[960px]:scroll-mt-12 grid-cols-1 content-start gap-4 px-(--page-gutter) pt-6 pb-8 min-[960px]:col-start-2 min-[960px]:row-start-2 min-[960px]:pl-10"
      >
        {!id && roleDraftTemplateId && (
          <div className="border-b pb-5">
            <AgentRoleWizard templateId={roleDraftTemplateId} />
          </div>
        )}
        {failure && !isDeleting && (
          <p role="alert" className="wrap-anywhere text-destructive">
            {failure}
          </p>
        )}
        {readOnly && (
          <SpokenStatus className="rounded-lg bg-accent px-4 py-2">
            {mayUse
              ? "你在当前组织中只有查看权限，可以对话，但不能修改数字员工。"
              : "你不在该数字员工的使用范围内，仅可查看，不能对话或修改。"}
          </SpokenStatus>
        )}
        {TABS.map(({ id }) => (
          <LastingTabPanel key={id} value={id}>
            {panels[id]}
          </LastingTabPanel>
        ))}
      </div>
      <AgentAvatarDialog
        open={isChoosingAvatar}
        onClose={() => setChoosingAvatar(false)}
        name={values.name}
        value={values.avatar}
        onChange={(avatar) => form.change({ avatar })}
      />
      <DeleteAgentDialog form={form} open={isDeleting} onClose={() => showDeletion(false)} />
    </Tabs>
  );
}
