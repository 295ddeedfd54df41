import { Clock, type LucideIcon, Pencil, Sparkles } from "lucide-react";
import type { ReactNode } from "react";
import { AgentAiBadge } from "@/renderer/client/pictures/AgentAiBadge";
import { Badge } from "@/renderer/kit/Badge";
import { Bead } from "@/renderer/kit/Status";
import { AgentPicture } from "./AgentPicture";
import { avatarUrlOf } from "./agentAvatar";
import type { AgentFormState } from "./useAgentForm";

interface AgentProfileProps {
  form: AgentFormState;
  modelLabel: string;
  onEditAvatar(): void;
  /** The buttons below, which stand elsewhere in a narrow window. */
  children: ReactNode;
}

/** Shows whom the editor is about, as they are typed right now. */
export function AgentProfile({ form, modelLabel, onEditAvatar, children }: AgentProfileProps) {
  const { values, facts, readOnly } = form;
  const name = values.name || "未命名";
  const creator = facts.createdByLabel?.trim();
  const scheduleCount = form.schedules.value?.length ?? facts.scheduleCount;
  // The list brings the newest runs alone.
  const runCount = Math.max(form.runs.value?.length ?? 0, facts.runCount);
  return (
    <aside className="grid grid-cols-[4rem_minmax(0,1fr)] gap-x-4 px-(--page-gutter) pt-6 min-[960px]:sticky min-[960px]:top-12 min-[960px]:col-start-1 min-[960px]:row-start-2 min-[960px]:grid-cols-1 min-[960px]:self-start min-[960px]:pr-0 min-[960px]:pb-6">
      <Portrait
        name={name}
        src={avatarUrlOf(values.avatar)}
        disabled={form.busy}
        onEdit={readOnly ? undefined : onEditAvatar}
      />
      <div className="grid min-w-0 grid-cols-1 justify-items-start gap-2">
        <div className="wrap-anywhere line-clamp-4 text-page" title={name}>
          <h1 className="mr-2 inline tracking-[-0.01em]">{name}</h1>
          <span className="inline-flex items-center gap-2 align-[0.15em]">
            <AgentAiBadge />
            {facts.isDefaultChatAgent && <Badge className="text-link">组织默认</Badge>}
            {readOnly && <Badge variant="outline">只读</Badge>}
          </span>
        </div>
        <div className="flex w-full flex-wrap gap-1">
          <Tag icon={Sparkles}>{modelLabel}</Tag>
          {scheduleCount > 0 && <Tag icon={Clock}>定时</Tag>}
          <Tag>
            <Bead state={values.isEnabled ? "online" : "offline"} />
            {values.isEnabled ? "已启用" : "已禁用"}
          </Tag>
        </div>
        {creator && <p className="text-muted-foreground text-xs">由 {creator} 创建</p>}
        <p className="wrap-anywhere line-clamp-2" title={values.description}>
          {values.description.trim() || "暂无描述"}
        </p>
        {values.id && (
          <dl className="my-2 grid w-full max-w-66 grid-cols-3">
            <Figure label="执行" value={runCount} />
            <Figure label="定时" value={scheduleCount} />
            <Figure label="状态" value={values.isEnabled ? "开" : "关"} />
          </dl>
        )}
        {children}
      </div>
    </aside>
  );
}

interface PortraitProps {
  name: string;
  src: string | null;
  disabled: boolean;
  onEdit?(): void;
}

function Portrait({ name, src, disabled, onEdit }: PortraitProps) {
  const picture = <AgentPicture name={name} src={src} className="size-16 text-page" />;
  if (!onEdit) return <div className="mb-3">{picture}</div>;
  return (
    <button
      type="button"
      title="编辑头像"
      aria-label="编辑头像"
      disabled={disabled}
      className="group/portrait relative mb-3 size-fit rounded-full disabled:opacity-50"
      onClick={onEdit}
    >
      {picture}
      <span className="-right-0.5 -bottom-0.5 absolute grid size-5.5 place-items-center rounded-full bg-raised opacity-0 shadow-card ring-[0.5px] ring-border-strong transition-opacity group-hover/portrait:opacity-100 group-focus-visible/portrait:opacity-100 pointer-coarse:opacity-100">
        <Pencil aria-hidden className="size-3" />
      </span>
    </button>
  );
}

function Tag({ icon: Icon, children }: { icon?: LucideIcon; children: ReactNode }) {
  return (
    <span className="inline-flex h-5.5 max-w-full items-center gap-1 rounded-full bg-muted px-2 text-xs">
      {Icon && <Icon aria-hidden className="size-3 shrink-0" />}
      {typeof children === "string" ? <span className="truncate">{children}</span> : children}
    </span>
  );
}

function Figure({ label, value }: { label: string; value: ReactNode }) {
  return (
    <div className="flex flex-col-reverse">
      <dt className="text-muted-foreground text-xs">{label}</dt>
      <dd className="font-semibold text-base tabular-nums">{value}</dd>
    </div>
  );
}
